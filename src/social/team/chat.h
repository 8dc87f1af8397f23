#pragma once
#include <vector>
#include "core/sub_system.h"
#include "engine/object/guard.h"
#include "social/team/chat_lists.h"

// The team's talk. Its rows are put together anew from all sources whenever one of them changes.
class TeamChat : public GlobalSystem<TeamChat>, public IInitable {
 public:
  void Init() override;
  struct Row : ChatRow {
    ChatSource* source = nullptr;
    bool operator==(const Row& o) const { return source == o.source && id == o.id; }
  };
  std::vector<Row> Rows() const;  // by time
  bool IsQuiet() const;           // nothing was said, as the server tells

  // While somebody looks, all lists are asked for once a minute.
  engine::Guard Show() { return shown_.Take(); }
  void AskSoon() { soon_ = true; }
  void AskAgain();  // in a few seconds: no answer came
  // What was said before the first line. False: there is nothing more, or no answer.
  engine::Task<bool> AskOlder();
  // False: there was nothing to send, or he has been told why it failed. It may have been said all the same.
  engine::Task<bool> Say(std::string text);
  static constexpr size_t kLongest = 100;  // in 16-bit units; what is longer is cut

  // One that lives as long as the chat; made when it is first asked for.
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
  void TryToAsk();  // all lists; else with the next second
  engine::Holds shown_{[this](bool shown) {
    if (shown) TryToAsk();
  }};
  std::vector<engine::Own<ChatSource>> own_;
  bool soon_ = false;
  int64_t ticks_ = 0, team_ = 0;
};
