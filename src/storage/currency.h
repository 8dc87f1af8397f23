#pragma once
#include "storage/record.h"

// How much the player has of one thing. It stands in two fields that differ each time, so that no count lies open in
// memory.
class StorageSafeCount : public StorageBase {
 public:
  int32_t GetValue() const;
  void SetValue(int32_t count);  // below 1: 0

 private:
  Hidden<float> _vc0;  // an eighth of what _vc1 leaves
  Hidden<int32_t> _vc1;
};

struct StorageCurrency : StorageBase {
  // Amounts by resource id; 201 is coins.
  StorageDictionary<int32_t, StorageSafeCount> userResourceDic{Save::NextFrame};
  // Item type -> end in seconds.
  StorageDictionary<int32_t, int64_t> unlimitItemEndUTCTimeInSecondsDict{Save::NextFrame};
  Stored<int32_t, Save::NextFrame> energy;           // lives
  Stored<int64_t> lastAddEnergyTime;                 // refill is counted from here
  Stored<int64_t> unlimitEnergyEndUTCTimeInSeconds;  // seconds
  Stored<int64_t> unlimitMaxEnergyEndTime;           // end of the raised cap
  Stored<int32_t> maxEnergy;                         // raised cap, from a season pass
};
