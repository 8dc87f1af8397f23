#pragma once
#include "storage/record.h"

// The amount that the player has of one resource. It is split at random into two fields, so that it can't be found in
// memory by its value.
class StorageSafeCount : public StorageBase {
 public:
  int32_t GetValue() const;
  void SetValue(int32_t count);  // negative counts become 0

 private:
  Hidden<float> _vc0;  // an eighth of the part that isn't in _vc1
  Hidden<int32_t> _vc1;
};

struct StorageCurrency : StorageBase {
  // Amounts by resource id; 201 is coins.
  StorageDictionary<int32_t, StorageSafeCount> userResourceDic{Save::NextFrame};
  // Item type -> end of its unlimited use, in seconds.
  StorageDictionary<int32_t, int64_t> unlimitItemEndUTCTimeInSecondsDict{Save::NextFrame};
  Stored<int32_t, Save::NextFrame> energy;  // lives
  Stored<int64_t> lastAddEnergyTime;        // time from which the next refill is counted
  Stored<int64_t> unlimitEnergyEndUTCTimeInSeconds;
  Stored<int64_t> unlimitMaxEnergyEndTime;  // end of the raised cap
  Stored<int32_t> maxEnergy;                // raised cap, from a season pass
};
