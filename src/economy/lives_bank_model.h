#pragma once
#include <string>
#include <vector>
#include "core/sub_system.h"
#include "storage/account.h"

namespace wire {
class SGetMyHelpInfo;
}

// Spare lives: sent by team mates, or a free one a day for who has no team. Each becomes one life when there is room.
class LivesBankModel : public GlobalSystem<LivesBankModel>, public IInitable, public IUpdatable {
 public:
  enum class HelpType : int32_t { Team = 1, Free = 2 };
  using Entries = std::vector<engine::Ref<StorageLivesBankHelpInfo>>;

  void Update(float deltaTime) override;
  void SetReady() { isReady_ = true; }  // a screen shows the bank: from now on help is fetched once a minute
  void SendGetLivesBankInfo();

  int32_t Count() const;
  bool IsFull() const;                 // team mates need not be asked
  Entries GetStorageHelpList() const;  // help first, then free lives; the latest of each first
  void TryToSendFreeLives();
  bool IsEnergyFull() const;
  bool TryToUseLives(int64_t sendId);  // it is the player's life now. False: there is no room, or no such entry
  void TryToUseLivesInMatch();         // as many as there is room for, at most five
  // False: it is full, or has it already.
  bool AddHelpInfoToStorage(HelpType type, int64_t sendId, int64_t sendTime, int64_t sendPlayer = 0,
                            int64_t askPlayer = 0, const std::string& name = "");

 private:
  void OnHelp(const wire::SGetMyHelpInfo& answer);
  bool isReady_ = false;
  float updateTime_ = 60;
};
