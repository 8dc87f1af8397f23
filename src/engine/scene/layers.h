#pragma once

namespace engine {

// The 32 layers of the scene. They decide what a camera sees and what rays and bodies collide with. Templates use their
// numbers. New layers are named here, too, so that no two features share one by accident.
enum SceneLayer : int {
  kWorldLayer = 0,
  kScreenLayer = 5,       // screens, in front of the scene
  kToyLayer = 8,          // the toys of a level's heap
  kBehindLayer = 9,       // screens behind the toys: background, tray, slots
  kFlyingLayer = 10,      // not in use: flying toys stay on kToyLayer, and their bodies don't collide
  kPanelLayer = 12,       // the visible parts of a screw board
  kFirstScrewLayer = 17,  // the bodies of a screw board, the lowest panels first
  kLastScrewLayer = 26,
  kPictureLayer = 31  // what is rendered into a texture
};
constexpr unsigned LayerBit(int layer) { return 1u << (layer & 31); }

}  // namespace engine
