#pragma once
#include <cstdint>

// People and vehicles in the home world.

enum class PointType : int32_t {
  Normal,  // 0 to 6: for walkers
  Sit,
  Eat,
  FrontDoor,
  BusStation,
  InOutRestaurant,
  InOutBus,
  CarBorn,  // 7 to 9: for cars
  CarLeave,
  CarRoadPoint,
  WanderBegin,  // 10 and 11: for wanderers
  Wander,
  BikeBorn,  // 12 to 14: for bikes
  BikeRoadPoint,
  BikeReversePoint,
};

enum class DecoMovableLiveStatus : int32_t {
  In,  // entering the map
  Living,
  Out,  // leaving the map
};

enum class DecoNpcStatus : int32_t { Idle, Stay, Sit, Moving, Eat, Reading, WaitingBus, LeavePre, Leave, Born };

enum class DecoCarCarType : int32_t { Normal, Bus };

enum class DecoCarStatus : int32_t { Stop, Moving, WaitToPick, WaitToSpawn, Leave };

enum class DecoBikeStatusType : int32_t { None, Stand, Moving, MovingWithHand, Leave };

enum class DearDir : int32_t { Front, Side };

enum class DecorationWalkDirection : int32_t {
  Up = 0,
  RightUp = 1,
  Right = 2,
  RightDown = 3,
  Down = 4,
  LeftDown = 5,
  Left = 6,
  LeftUp = 7,
  Auto = 99,  // keep the current direction
  None = 100,
};

enum class DecorationStoryActionType : int32_t {
  Walk,
  Idle,
  PlayAnimation,
  Build,
  PlayBuildingAnimation,
  PlayBuildingPointAnimation,
  BuildAll,
  TalkBubble,
  ShowMaskLoading,
  PlayStory,
  PlayDirectionAnimation,
  RemoveNpc,
  PlayUnlockNewRestaurantEffect,
  Fly
};

enum class DecorationStoryCameraActionType : int32_t { Init, Move, Size, MoveAndSize };

enum class TileMapCellLayout : int32_t { Rectangle, Isometric };
