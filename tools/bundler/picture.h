#pragma once
#include <string>
#include <vector>

#include "engine/draw/atlas_file.h"
#include "sources.h"

// A drawn picture that isn't part of an atlas yet.
struct Picture {
  engine::Sprite sprite;  // without its place in a texture
  int width = 0, height = 0;
  std::vector<uint32_t> pixels;  // premultiplied, the first row at the bottom
};

// Loads the colours of the game: light, base, shade and line for each hue.
void LoadPalette(const std::string& path);

// Returns the links of an SVG to other pictures, <image href="Frame.png"/>, and the paths of these pictures.
std::vector<std::pair<std::string, std::string>> ShownPictures(const std::string& path, const std::string& svg);
// Returns an SVG that contains the pictures that it shows.
std::string ReadDrawing(const std::string& path);
// Returns an SVG that shows a PNG or JPEG file, with one unit for each pixel.
std::string ReadBitmap(const std::string& path);

// A picture that isn't drawn yet.
struct Sketch {
  std::string name, source;  // source: an SVG, or the XML of a solid thing
  std::string_view look;     // "picture", "toy" for solid things as they lie in the tray, or "scenery"
  bool icon = false;         // in the small size that lists show
};
// Returns the pictures that a file becomes: one for each hue or look. Their names end in '_' and the hue or a number.
std::vector<Sketch> SketchesOf(const SourceFile& file);
Picture Draw(const Sketch& sketch, float density);
// Throws if a picture is so large that its file must be in other units.
void CheckSize(engine::Vec2 size);

// Draws an SVG. Adds the outline, inner light and shadow that the data-* attributes of its root ask for, in the same
// style for all pictures. A density of 1 is for a screen 1080 pixels wide. With data-shape, a tolerance, the picture
// gets outlines for touches and bodies. Throws std::runtime_error with what is wrong.
Picture DrawPicture(const std::string& name, const std::string& drawing, float density);

// Draws a solid thing of the levels as it lies in the tray, in the same style as the drawings. The view of its root,
// such as "-28 203 0", says in degrees how it is turned: tipped, about its vertical axis, and to the side.
Picture DrawSolid(const std::string& name, const std::string& xml, float density);

// Draws a solid thing of the home world, with its origin as the pivot and with outlines for touches. All have the same
// scale: 100 screen units for one unit of the thing.
Picture DrawScenery(const std::string& name, const std::string& xml, float density);

// Splits scenery that comes in several looks into one text for each. Their names end in "_1", "_2" and so on.
//   <Solid view="-30 225 0" looks="steel pink gold" trims="blue red purple" back="-30 45 0">
// The first look shows hue="look" in steel and hue="trim" in blue. A part with look="2 3" belongs to those looks only.
// With `back` there is a second picture, "…_back", as seen from that side; parts with front="true" are hidden there.
// size=".4" makes the thing smaller, and foot="1" lets it stand on something that lies that far below its origin. Parts
// that the game paints have a slot, paint="body", and a light hue: they are drawn a second time as "…_body", in white
// and without the rest, and the game lays that over the picture in any colour. All looks share these layers.
std::vector<std::pair<std::string, std::string>> SplitLooks(const std::string& name, const std::string& xml);

// Returns the picture with fewer pixels, so that it fits into a place of that size. Never enlarges it.
Picture Shrink(Picture picture, engine::Vec2 place);
