#pragma once
#include <vector>
#include "core/sub_system.h"
#include "engine/object/guard.h"
#include "social/team/chat_lists.h"

// The team's chat. Its rows are collected again from all sources whenever one of them changes.
class TeamChat : public GlobalSystem<TeamChat>, public IInitable {
 public:
  void Init() override;
  struct Row : ChatRow {
    ChatSource* source = nullptr;
    bool operator==(const Row& o) const { return source == o.source && id == o.id; }
  };
  std::vector<Row> Rows() const;  // by time
  bool IsQuiet() const;           // true: the server has answered, and there is nothing to show

  // While the returned guard is held, all lists are requested once a minute.
  engine::Guard Show() { return shown_.Take(); }
  void AskSoon() { soon_ = true; }
  void AskAgain();  // tries again in a few seconds, after a request got no answer
  // Loads messages from before the first one. Returns false if there are no more, or no answer.
  engine::Task<bool> AskOlder();
  // Sends a message. Returns false if it is empty or forbidden, if the player has no team, or if sending failed. In the
  // last case, the message may have arrived anyway.
  engine::Task<bool> Say(std::string text);
  bool TakeArrived(std::string_view text);  // true, once, if this message has arrived although Say returned false
  static constexpr size_t kLongest = 100;   // in UTF-16 units; longer messages are cut

  // Returns the source of this type. It is created on first use, and lives as long as the chat.
  template <class T>
  T& Source() {
    for (auto& known : own_)
      if (auto* source = dynamic_cast<T*>(known.get())) return *source;
    own_.push_back(engine::New<T>());
    return static_cast<T&>(*own_.back());
  }

 private:
  void OnTick();
  void OnTeam();
  void TryToAsk();  // requests all lists; if that is impossible now, tries again every second
  engine::Holds shown_{[this](bool shown) {
    if (shown) TryToAsk();
  }};
  std::vector<engine::Own<ChatSource>> own_;
  bool soon_ = false;
  int64_t ticks_ = 0, team_ = 0;
};
