#pragma once
#include <string>
#include <vector>

#include "engine/draw/atlas_file.h"

// A drawn picture, still apart from any atlas.
struct Picture {
  engine::Sprite sprite;  // without its place in a texture
  int width = 0, height = 0;
  std::vector<uint32_t> pixels;  // premultiplied, the first row at the bottom
};

// The colours of the game: each hue's light, base, shade and line.
void LoadPalette(const std::string& path);

// A picture that comes in several hues becomes one text for each; the name gets the hue behind a '_'.
std::vector<std::pair<std::string, std::string>> SplitHues(const std::string& name, const std::string& svg);

// Draws an SVG that holds fills only and adds outline, inner light and shadow as its root's data-* attributes say, in
// one manner for all pictures. Density 1 is a screen 1080 wide. data-shape, a tolerance, gives it outlines for touches
// and bodies. Throws std::runtime_error with what is wrong.
Picture DrawPicture(const std::string& name, const std::string& drawing, float density);

// Draws a solid thing of the levels as it lies in the tray, with the same light, outlines and shadow. Its root's view,
// "-28 203 0", turns it into sight: how far it is tipped, turned about its height, and leant.
Picture DrawSolid(const std::string& name, const std::string& xml, float density);

// Draws a solid thing of the home world: all on one scale, 100 units of the screen for one of the thing's, with its
// origin as the pivot and outlines for touches.
Picture DrawScenery(const std::string& name, const std::string& xml, float density);

// Scenery that comes in several looks becomes one text for each, called like the thing with "_1", "_2" …
//   <Solid view="-30 225 0" looks="steel pink gold" trims="blue red purple" back="-30 45 0">
// The first look shows hue="look" in steel and hue="trim" in blue; a part with look="2 3" belongs to those looks only.
// With back there is a second picture, "…_back", of how it is seen from there. size=".4" foot="1" makes it smaller, and
// lets it stand on what lies so far below its origin. What the game paints has a slot, paint="body", and a light hue:
// it is drawn a second time, as "…_body", white and without all else, to lie over the picture in any colour. All looks
// share those layers. A part with front="true" can't be seen from behind.
std::vector<std::pair<std::string, std::string>> SplitLooks(const std::string& name, const std::string& xml);

// The same with fewer pixels: as many as fit into a place of that size. What fits already stays as it is.
Picture Shrink(Picture picture, engine::Vec2 place);
