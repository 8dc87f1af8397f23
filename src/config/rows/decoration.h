#pragma once
#include <cstdint>
#include <string>
#include <vector>

// The home world.

// Unused.
struct FragementConfig {
  int32_t Id = 0;
  int32_t AreaId = 0;
  int32_t Type = 0;
  int32_t Weight = 0;
  int32_t UpperLimit = 0;
  int32_t Building = 0;
};

// Configs/Decoration/item: what can stand at a building point.
struct TableItem {
  int32_t id = 0;
  std::string comment;  // unused
  std::string name;     // text key
  std::string buildingIcon;
  std::string activityName;  // event it belongs to
  int32_t source = 0;        // 1: of a festival
  std::string sourceParam;   // festival key
  int32_t qualityLevel = 0;  // unused
  int32_t cornerTag = 0;     // unused
  int32_t openResource = 0;  // currency; below 1: not for sale
  int32_t price = 0;
  std::string BuildingInArea;  // unused
};

// Configs/Decoration/special: nothing asks for its columns.
struct TableSpecial {
  int32_t id = 0;
  std::string name;
  std::string icon;
  std::string rewardItem;
  int32_t cameraScale = 0;
};

// Configs/Decoration/stages
struct TableStages {
  int32_t id = 0;
  std::string beizhu;  // unused
  int32_t nextStageId = 0;
  std::vector<int32_t> nodes;
  int32_t npcCheckCD = 0;            // seconds between checks for walkers
  std::vector<int32_t> npcCountMax;  // by quality tier
  std::vector<int32_t> npcPoints;    // waypoints it opens
};

// Configs/Decoration/nodes: building points.
struct TableNodes {
  int32_t id = 0;
  std::string comment;                 // unused
  std::string title;                   // unused
  bool ownDefault = false;             // finished from the start
  std::vector<int32_t> dependNodeIds;  // nodes that come first
  int32_t type = 0;                    // 0 bought is done, 1 the player picks an item
  int32_t defaultOwned = 0;            // for free nodes: 0 owned at once, 1 after a tap
  int32_t icon = 0;                    // BubbleIconType
  int32_t costType = 0;                // currency; 999: a video
  int32_t price = 0;
  int32_t defaultItem = 0;  // until the player chooses
  std::vector<int32_t> itemList;
  int32_t animationType = 0;  // 1: its buildings answer a tap
  std::string moves;          // what moves there: a template below Prefabs/Decoration/
  int32_t suggestLevel = 0;   // lowest is suggested first
  float cameraFocus = 0;      // unused
  float cameraFocusPad = 0;   // unused
  bool hideCancel = false;
};

// Configs/Decoration/worlds
struct TableWorlds {
  int32_t id = 0;
  std::vector<int32_t> areaIds;
};

// Configs/Decoration/areas
struct TableAreas {
  int32_t id = 0;
  std::vector<int32_t> mapIds;  // level maps
  bool isShowArea = false;      // listed in the directory
  std::string comment;          // unused
  float darkColor = 0;          // grey level while closed
  std::vector<int32_t> stages;
  int32_t nextAreaId = 0;       // opened when this one is done
  int32_t unlockLevel = 0;      // unused
  int32_t storyId = 0;          // unused
  int32_t isDefaultUnlock = 0;  // above 0: open from the start
  std::string areaName;         // text key
  std::string icon;
  float previewScale = 0;  // of the camera
  std::vector<int32_t> rewardId;
  std::vector<int32_t> rewardNum;
  float x = 0;  // its middle on the map
  float y = 0;
  std::string ground;  // HTML colour
};

// Configs/Decoration/npc: walkers.
struct TableNpc {
  int32_t id = 0;
  std::string prefabName;  // picture of DecoCommonAtlas
  std::string idle;        // unused
  std::string walk;        // unused
  std::string walk_B;      // unused
  std::string sitdown;     // unused
  std::string eat;         // unused
};

// Configs/Decoration/npcpoint: waypoints.
struct TableNpcPoint {
  int32_t id = 0;
  int32_t pointType = 0;    // PointType
  int32_t stayWeight = 0;   // percent
  int32_t stayTime = 0;     // seconds
  int32_t openCD = 0;       // seconds until it opens again
  int32_t nodeTrigger = 0;  // node that acts when passed
  int32_t nodeAction = 0;
  int32_t pickupPoint = 0;    // whose walkers a car takes in
  int32_t spawnNpcPoint = 0;  // where a car lets one out
  int32_t checkAreaId = 0;    // must be open for that
  int32_t unlockAreaID = 0;
  std::vector<int32_t> changeStage;  // stages that divide the phases below
  std::string wanderCD1;             // seconds "[least-most]" for each phase, tier 0
  std::string wanderCD2;             // tier 1
  std::string wanderCD3;             // tier 2
  std::string wanderCD4;             // tier 3
  std::string wanderCD5;             // tier 4
  std::string wanderCount;           // "[least-most]" for each phase
  float x = 0;                       // on the map
  float y = 0;
  bool isLeft = false;  // whoever sits there looks that way
  bool isFront = false;
};

// Configs/Decoration/path: ways between waypoints.
struct TablePath {
  int32_t id = 0;
  int32_t type = 0;  // 0 walkers, 1 cars, 2 bikes, 3 those who pass by
  int32_t p1 = 0;    // cars and those who pass by go from here
  int32_t p2 = 0;
  std::vector<float> cp1;  // x, y that the way bends toward, on the side of p1; none: a straight way
  std::vector<float> cp2;  // the same for p2
};

// Configs/Decoration/car
struct TableCar {
  int32_t id = 0;
  int32_t type = 0;                           // 0 stops at stations, 1 bus
  std::string prefabName;                     // picture of DecoCommonAtlas
  std::vector<std::string> colorChangeParts;  // slots painted at random
  float moveSpeed = 0;
  float size = 0;  // distance kept
};

// Configs/Decoration/carpaint
struct TableCarPaint {
  int32_t id = 0;
  std::string paintColor;  // HTML colour
  std::string note;        // unused
};

// Configs/Decoration/npcbodycolor
struct TableNpcBodyColor {
  int32_t id = 0;
  std::string color;  // HTML colour
  std::string note;   // unused
};

// Configs/Decoration/npchaircolor
struct TableNpcHairColor : TableNpcBodyColor {};

// Configs/Decoration/npcmousecolor: the mouth.
struct TableNpcMouseColor : TableNpcBodyColor {};

// Configs/Decoration/itemposconfig1, Configs/Decoration/worlditemconfig1, Configs/Decoration/itemposconfig2,
// Configs/Decoration/worlditemconfig2: placed objects of both worlds.
struct DecoItemPosConfig {
  std::string itemId;    // scenery: asset name; item: id as text
  int32_t decoType = 0;  // 0 scenery, 1 item
  float x = 0;
  float y = 0;
  float z = 0;  // above 0: it lies flat on the ground, the higher the deeper
};

// Configs/Decoration/bike
struct TableBike {
  int32_t id = 0;
  std::string prefabName;                     // picture of DecoCommonAtlas
  std::vector<std::string> colorChangeParts;  // slots painted at random
  float moveSpeed = 0;
};

// Configs/Decoration/activityareastage: looks of an area by theme.
struct TableActivityAreaStage {
  int32_t id = 0;
  int32_t themeid = 0;
  int32_t areaId = 0;
  bool isShowArea = false;  // listed in the directory
  std::string name;         // text key
  std::string stageIcon;
  std::string activityName;         // event whose files it needs
  int32_t stageid = 0;              // 0: the area's usual look
  std::vector<int32_t> item_group;  // items it puts on the nodes
  std::vector<int32_t> npcPoints;   // waypoints it opens
};

// Configs/Decoration/bikepaint
struct TableBikePaint {
  int32_t id = 0;
  std::string paintColor;      // HTML colour of whoever rides it
  std::string paintColorBike;  // HTML colour of the frame
};

// configs/decoration/festivaltheme
struct TableFestivalTheme {
  int32_t id = 0;
  std::string keyId;  // festival key
  std::string name;   // text key
  std::string icon;
  int32_t areaId = 0;
};

// Unused.
struct TableCooking_Room {
  int32_t id = 0;
  std::string BgPic;
  std::string IconPic;
  std::string MapNameKey;
  bool IsOpen = false;
};
