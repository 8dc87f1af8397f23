#pragma once
#include <string>
#include <vector>
#include "core/sub_system.h"
#include "storage/account.h"

namespace wire {
class SGetMyHelpInfo;
}

// Spare lives: sent by team mates or, for players without a team, free ones (five at first, then one a day). The player
// can turn each into a life when there is room for it.
class LivesBankModel : public GlobalSystem<LivesBankModel>, public IInitable, public IUpdatable {
 public:
  enum class HelpType : int32_t { Team = 1, Free = 2 };
  using Entries = std::vector<engine::Ref<StorageLivesBankHelpInfo>>;

  void Update(float deltaTime) override;
  void SetReady() { isReady_ = true; }  // from now on, fetches lives from team mates once a minute
  void SendGetLivesBankInfo();

  int32_t Count() const;
  bool IsFull() const;                 // no room for another spare life
  Entries GetStorageHelpList() const;  // those from team mates first, then free ones; the latest of each first
  void TryToSendFreeLives();
  bool IsEnergyFull() const;
  // Turns the entry into a life. Returns false if lives are full or unlimited, or if there is no such entry.
  bool TryToUseLives(int64_t sendId);
  void TryToUseLivesInMatch();  // uses as many as there is room for, at most five
  // Returns false if the bank is full or already has this entry.
  bool AddHelpInfoToStorage(HelpType type, int64_t sendId, int64_t sendTime, int64_t sendPlayer = 0,
                            int64_t askPlayer = 0, const std::string& name = "");

 private:
  void OnHelp(const wire::SGetMyHelpInfo& answer);
  bool isReady_ = false;
  float updateTime_ = 60;
};
