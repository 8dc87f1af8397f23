#pragma once

namespace engine {

// The 32 layers of the scene. Cameras choose by them what they see, rays and bodies what they meet; templates write the
// number. The names of further ones stand here, too, so that no two things share one by accident.
enum SceneLayer : int {
  kWorldLayer = 0,
  kScreenLayer = 5,       // in front of all
  kToyLayer = 8,          // of a level's heap
  kBehindLayer = 9,       // screens behind the toys: background, tray, slots
  kFlyingLayer = 10,      // toys on their way: seen with the heap, met by nobody
  kPanelLayer = 12,       // what is seen of a screw board
  kFirstScrewLayer = 17,  // its bodies, the lowest panels first
  kLastScrewLayer = 26,
  kPictureLayer = 31  // what is drawn into pictures
};
constexpr unsigned LayerBit(int layer) { return 1u << (layer & 31); }

}  // namespace engine
