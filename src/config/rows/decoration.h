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
  std::string activityName;  // the live event that it belongs to
  int32_t source = 0;        // an ItemSourceType
  std::string sourceParam;   // if source is Activity: keyId of its festival; the live event without activityName
  int32_t qualityLevel = 0;  // unused
  int32_t cornerTag = 0;     // unused
  int32_t openResource = 0;  // currency; below 1: not for sale
  int32_t price = 0;
  std::string BuildingInArea;  // unused
};

// Configs/Decoration/special: its columns are unused.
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
  int32_t npcCheckCD = 0;            // seconds between checks whether another walker may appear
  std::vector<int32_t> npcCountMax;  // by quality tier
  std::vector<int32_t> npcPoints;    // waypoints that this stage opens
};

// Configs/Decoration/nodes: building points.
struct TableNodes {
  int32_t id = 0;
  std::string comment;                 // unused
  std::string title;                   // unused
  bool ownDefault = false;             // true: finished from the start
  std::vector<int32_t> dependNodeIds;  // nodes of the same stage that must be finished first
  int32_t type = 0;                    // DecoNodeType
  int32_t defaultOwned = 0;            // for free nodes: 0 owned at once, 1 after a tap
  int32_t icon = 0;                    // BubbleButtonControllerBubbleIconType
  int32_t costType = 0;                // currency; 999: a video ad
  int32_t price = 0;
  int32_t defaultItem = 0;  // item that stands there until the player has chosen
  std::vector<int32_t> itemList;
  int32_t animationType = 0;  // 1: its buildings react to a tap
  std::string moves;          // what moves there: a template below Prefabs/Decoration/
  int32_t suggestLevel = 0;   // the lowest is suggested first
  float cameraFocus = 0;      // camera scale while its panel is open; 0: Deco_camera_focus_default
  float cameraFocusPad = 0;   // the same on wide screens; 0: Deco_camera_focus_default_pad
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
  std::vector<int32_t> mapIds;  // unused: ids of level maps
  bool isShowArea = false;      // true: listed in the directory
  std::string comment;          // unused
  float darkColor = 0;          // grey level while closed
  std::vector<int32_t> stages;
  int32_t nextAreaId = 0;       // area that opens when this one is complete
  int32_t unlockLevel = 0;      // unused
  int32_t storyId = 0;          // unused
  int32_t isDefaultUnlock = 0;  // above 0: open from the start
  std::string areaName;         // text key
  std::string icon;             // picture in AreaIconAtlas; if that is missing, its main building shows
  float previewScale = 0;       // camera scale of the preview
  std::vector<int32_t> rewardId;
  std::vector<int32_t> rewardNum;
  float x = 0;  // centre of the area on the map
  float y = 0;
  std::string ground;  // HTML colour
};

// Configs/Decoration/npc: walkers. Each is a picture or, if `walk` is given, a figure: a template in
// Prefabs/Decoration/ with a SkeletonRenderer, which looks to the left.
struct TableNpc {
  int32_t id = 0;
  std::string prefabName;  // picture in DecoCommonAtlas, or the template
  std::string idle;        // the animations of a figure
  std::string walk;        // down
  std::string walk_B;      // up, seen from behind
  std::string sitdown;     // once
  std::string eat;         // after sitdown
};

// Configs/Decoration/npcpoint: waypoints.
struct TableNpcPoint {
  int32_t id = 0;
  int32_t pointType = 0;    // PointType
  int32_t stayWeight = 0;   // chance to stay here, in percent
  int32_t stayTime = 0;     // seconds
  int32_t openCD = 0;       // seconds until it opens again
  int32_t nodeTrigger = 0;  // building point whose door is here; closed until it has a building
  int32_t nodeAction = 0;
  int32_t pickupPoint = 0;    // waypoint where walkers wait for a car that stops here
  int32_t spawnNpcPoint = 0;  // waypoint where a car that stops here lets a walker out
  int32_t checkAreaId = 0;    // area that the walker who gets out belongs to
  int32_t unlockAreaID = 0;
  std::vector<int32_t> changeStage;  // stage after which each phase of the lists below begins; the first is unused
  std::string wanderCD1;             // seconds "[least-most]" for each phase, tier 0
  std::string wanderCD2;             // tier 1
  std::string wanderCD3;             // tier 2
  std::string wanderCD4;             // tier 3
  std::string wanderCD5;             // tier 4
  std::string wanderCount;           // "[least-most]" for each phase
  float x = 0;                       // on the map
  float y = 0;
  bool isLeft = false;  // true: whoever sits here looks to the left
  bool isFront = false;
};

// Configs/Decoration/path: ways between waypoints. Walkers start and end at doors, but never pass through them.
struct TablePath {
  int32_t id = 0;
  int32_t type = 0;  // 0 walkers, 1 cars, 2 bikes, 3 passers-by
  int32_t p1 = 0;    // where cars and passers-by start
  int32_t p2 = 0;
  std::vector<float> cp1;  // control point (x, y) of the curve on the side of p1; empty: a straight line
  std::vector<float> cp2;  // the same for p2
};

// Configs/Decoration/car
struct TableCar {
  int32_t id = 0;
  int32_t type = 0;                           // 0: car that stops at stations, 1: bus, which drives on
  std::string prefabName;                     // picture in DecoCommonAtlas
  std::vector<std::string> colorChangeParts;  // slots that get a random colour
  float moveSpeed = 0;
  float size = 0;  // distance kept from the next car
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
  std::string itemId;    // scenery: picture in DecoCommonAtlas, or template in Prefabs/Decoration/; item: id as text
  int32_t decoType = 0;  // 0 scenery, 1 item; others are left out
  float x = 0;
  float y = 0;
  float z = 0;  // above 0: lies flat on the ground, at this depth
};

// Configs/Decoration/bike
struct TableBike {
  int32_t id = 0;
  std::string prefabName;                     // picture in DecoCommonAtlas
  std::vector<std::string> colorChangeParts;  // slots that get a random colour
  float moveSpeed = 0;
};

// Configs/Decoration/activityareastage: looks of an area by theme.
struct TableActivityAreaStage {
  int32_t id = 0;
  int32_t themeid = 0;
  int32_t areaId = 0;
  bool isShowArea = false;          // true: listed in the directory
  std::string name;                 // text key
  std::string stageIcon;            // picture in AreaIconAtlas; if that is missing, its first item shows
  std::string activityName;         // the event whose files it needs
  int32_t stageid = 0;              // 0: the area's usual look
  std::vector<int32_t> item_group;  // items that it places on the nodes
  std::vector<int32_t> npcPoints;   // waypoints that it opens; empty: those of the stage
};

// Configs/Decoration/bikepaint
struct TableBikePaint {
  int32_t id = 0;
  std::string paintColor;      // HTML colour of the rider
  std::string paintColorBike;  // HTML colour of the frame
};

// Configs/Decoration/festivaltheme
struct TableFestivalTheme {
  int32_t id = 0;
  std::string keyId;   // festival key
  std::string name;    // text key
  std::string icon;    // picture in AreaIconAtlas; if that is missing, its first item shows
  int32_t areaId = 0;  // where the preview looks, if some of its items are there; otherwise between all of them
};

// Unused.
struct TableCooking_Room {
  int32_t id = 0;
  std::string BgPic;
  std::string IconPic;
  std::string MapNameKey;
  bool IsOpen = false;
};
