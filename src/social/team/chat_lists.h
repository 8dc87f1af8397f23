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

// What stands in the team's chat: each kind hangs itself there from its own file.
//   static const bool invitations =
//       RegisterChatSource("Partner", []() -> ChatSource& { return TeamChat::Instance()->Source<Invitations>(); });

struct ChatRow {
  int64_t id = 0;       // of what it shows, among those of its source
  int64_t from = 0;     // player
  int64_t seconds = 0;  // server time: the rows' order
};

class ChatSource : public engine::Object {
 public:
  virtual engine::Task<> Ask() { co_return; }  // its list from the server; once a minute while the chat shows
  virtual void Forget() {}                     // the player has another team, or none
  virtual void AddRows(std::vector<ChatRow>& to) const = 0;
  virtual const char* Template(const ChatRow& row) const = 0;                 // its address
  virtual void Fill(engine::Ref<engine::Node> item, const ChatRow& row) = 0;  // sets everything: rows are used again
  // A picture for a row that the player should not miss: while it is out of sight, a button with it leads there.
  virtual std::string Shortcut(const ChatRow& /*row*/) const { return {}; }

  // Rows came, went or look otherwise. True: the newest one is to be seen at once, such as the player's own.
  static inline engine::Event<bool> Changed;
};
bool RegisterChatSource(std::string_view name, ChatSource& (*source)());

// What a member has posted. Requests, gifts and invitations add what they are.
struct TeamPost {
  int64_t id = 0, from = 0;
  int64_t timestamp = 0;  // server ms
  bool operator==(const TeamPost&) const = default;
};

// Requests, gifts, invitations: the server tells the whole list again and again.
template <class Info>
class Posts {
 public:
  enum class Kind : uint8_t {
    Once,       // who has left the list never comes back
    Returning,  // he may, and stands where he was first seen
  };
  explicit Posts(Kind kind = Kind::Once) : kind_(kind) {}

  // True: something is to be shown anew.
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
  void Replace(Info own) {  // the player's new one, in place of his earlier one
    for (int64_t id : std::vector(listed_))
      if (known_[id].from == own.from && id != own.id) Close(id);
    if (!std::ranges::count(listed_, own.id)) listed_.push_back(own.id);
    fresh_ = own.id;
    known_[own.id] = std::move(own);
  }
  void Close(int64_t id) {  // done
    std::erase(listed_, id);
    if (kind_ == Kind::Once) closed_.insert(id);
  }
  void Forget() { listed_.clear(), known_.clear(); }
  const Info* Find(int64_t id) const {  // also what is listed no more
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
  int64_t fresh_ = 0;  // the next list may have been asked for before this one was posted
  std::map<int64_t, Info> known_;
  std::set<int64_t> closed_;
};
