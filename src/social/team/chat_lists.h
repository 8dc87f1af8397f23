#pragma once
#include <algorithm>
#include <map>
#include <set>
#include <string>
#include <string_view>
#include <utility>
#include <vector>
#include "core/services/server_time_service.h"
#include "engine/object/event.h"
#include "engine/object/task.h"
#include "engine/scene/node.h"

// The sources of the team's chat. Each kind of row registers its source from its own file:
//   static const bool invitations =
//       RegisterChatSource("Partner", []() -> ChatSource& { return TeamChat::Instance()->Source<Invitations>(); });

struct ChatRow {
  int64_t id = 0;       // id of the post or message that the row shows; unique within its source
  int64_t from = 0;     // id of the player who has posted it
  int64_t seconds = 0;  // server time, by which the rows are sorted
};

class ChatSource : public engine::Object {
 public:
  virtual engine::Task<> Ask() { co_return; }  // requests its list; called once a minute while the chat is shown
  virtual void Forget() {}                     // called when the player has changed or left the team
  virtual void AddRows(std::vector<ChatRow>& to) const = 0;
  virtual const char* Template(const ChatRow& row) const = 0;                 // address of its template
  virtual void Fill(engine::Ref<engine::Node> item, const ChatRow& row) = 0;  // sets everything: nodes are reused
  // Returns a picture for a row that the player shouldn't miss. While the row is out of view, a button with this
  // picture scrolls to it.
  virtual std::string Shortcut(const ChatRow& /*row*/) const { return {}; }

  // Raised when rows were added, removed or changed. True: scroll to the newest one, for example because it is the
  // player's own.
  static inline engine::Event<bool> Changed;
};
bool RegisterChatSource(std::string_view name, ChatSource& (*source)());

// Something that a member has posted. Requests, gifts and invitations derive from it.
struct TeamPost {
  int64_t id = 0, from = 0;
  int64_t timestamp = 0;  // server ms
  bool operator==(const TeamPost&) const = default;
};

// A list of requests, gifts or invitations. The server always sends the whole list.
template <class Info>
class Posts {
 public:
  enum class Kind : uint8_t {
    Once,       // a post that has left the list never comes back
    Returning,  // it may come back, and keeps its first place
  };
  explicit Posts(Kind kind = Kind::Once) : kind_(kind) {}

  // Takes the list that the server has sent. Returns true if the rows must be refreshed.
  bool Take(std::vector<Info> listed) {
    const auto before = std::exchange(listed_, {});
    const int64_t fresh = std::exchange(fresh_, 0);
    bool changed = false;
    for (auto& info : listed) {
      if (closed_.contains(info.id)) continue;
      auto known = known_.find(info.id);
      if (kind_ == Kind::Returning)
        info.timestamp = known != known_.end() ? known->second.timestamp : int64_t(ServerTime::Get().NowMs());
      listed_.push_back(info.id);
      if (known != known_.end() && known->second == info) continue;
      known_[info.id] = std::move(info);
      changed = true;
    }
    for (int64_t id : before)
      if (!std::ranges::count(listed_, id)) id == fresh ? listed_.push_back(id) : Close(id);
    return changed || before != listed_;
  }
  void Replace(Info own) {  // the player's new post, which replaces their earlier one
    for (int64_t id : std::vector(listed_))
      if (known_[id].from == own.from && id != own.id) Close(id);
    if (!std::ranges::count(listed_, own.id)) listed_.push_back(own.id);
    fresh_ = own.id;
    known_[own.id] = std::move(own);
  }
  void Close(int64_t id) {  // removes a post that is done
    std::erase(listed_, id);
    if (kind_ == Kind::Once) closed_.insert(id);
  }
  void Forget() { listed_.clear(), known_.clear(); }
  const Info* Find(int64_t id) const {  // also finds posts that aren't listed any more
    auto known = known_.find(id);
    return known == known_.end() ? nullptr : &known->second;
  }
  Info* Find(int64_t id) { return const_cast<Info*>(std::as_const(*this).Find(id)); }
  const std::vector<int64_t>& Listed() const { return listed_; }
  void AddRows(std::vector<ChatRow>& to) const {
    for (int64_t id : listed_) {
      auto& info = known_.at(id);
      to.push_back({id, info.from, info.timestamp / 1000});
    }
  }

 private:
  Kind kind_;
  std::vector<int64_t> listed_;
  int64_t fresh_ = 0;  // the player's new post, which the next list may not include yet
  std::map<int64_t, Info> known_;
  std::set<int64_t> closed_;
};
