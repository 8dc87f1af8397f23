#pragma once
#include "storage/record.h"

struct StorageItem : StorageBase {
  Stored<int32_t> status;  // DecoItemStatus
};

// A building point.
struct StorageNode : StorageBase {
  Stored<int32_t> id;
  Stored<int32_t> status;                  // DecoNodeStatus
  Stored<int32_t> currentSelectItemId;     // item that was chosen last
  Stored<int32_t> currentItemId;           // item that stands there
  Stored<int32_t> currentFreeTrialItemId;  // unused
  StorageDictionary<int32_t, StorageItem> itemsData;
};

struct StorageStage : StorageBase {
  StorageDictionary<int32_t, StorageNode> nodesData;
  Stored<int32_t> state;  // DecoStageStatus
};

struct StorageArea : StorageBase {
  StorageList<int32_t> advanceUnlockItems;  // unused
  StorageDictionary<int32_t, StorageStage> stagesData;
  Stored<int32_t> state;  // DecoAreaStatus
  Stored<int32_t> themeId;
  StorageDictionary<int32_t, int32_t> themeInfoDic;  // theme -> stage reached
  Stored<bool> islandShowed;                         // the camera has visited this island
};

struct StorageWorld : StorageBase {
  Stored<int32_t> state;  // DecoWorldStatus
  StorageDictionary<int32_t, StorageArea> areasData;
  StorageDictionary<std::string, std::string> worldNpcStoryDict;  // unused
  StorageList<std::string> worldNpcStoryList;                     // unused
};

struct StorageDecoration : StorageBase {
  StorageDictionary<int32_t, StorageWorld> worldMap;
  Stored<int32_t> currentWorldId;
  StorageDictionary<int32_t, int32_t> unlockIslandAreas;  // area -> main level that opens it
  Stored<int32_t> currentIslandID;                        // island area that was shown last
};
