#pragma once
#include <array>
#include <string>
#include <string_view>
#include <vector>
#include "engine/draw/mesh_shape.h"

namespace engine {

// The hues in the order of their rows in the palette's texture, from which solid things take their colours.
inline constexpr std::array<std::string_view, 15> kHues{"gold",  "orange", "red",   "pink",  "purple",
                                                        "blue",  "teal",   "green", "brown", "cream",
                                                        "steel", "ink",    "floor", "paint", "clear"};
int HueRow(std::string_view name);  // unknown names give gold
constexpr int kHueRows = 16, kHueSteps = 64;
// Returns the palette. Each row runs from the hue's outline over shade and base to light. Two hues are for picture
// layers that the game colours later: "paint" marks what will be coloured, and "clear" cuts out what lies behind it.
std::vector<uint32_t> PalettePixels();

// Builds a thing from its parts, each with a hue. The radius of the whole is about 1, every edge is rounded.
//
//   <Puff hue="gold" at="0 0 0" size="1 1 1" turn="0 0 0" shape="star5"/>
//        a ball, or a star5, flower7 or heart
//   <Lathe hue="blue" points="0 -1 .5 -1 .6 1 0 1"/>
//        a profile turned around y: radius and height of its points, from below; may have a shape like puffs
//   <Tube hue="blue" line="0 0 0 1 0 0" r=".1"/>
//        a round string through points
//   <Tube hue="pink" ring=".66" r=".4" flat=".8" wave=".05 7"/>
//        a ring, flattened, with a wavy lower edge
//   <Box hue="red" size="1 1 1" round=".1"/>
//   <Dots hue="gold" ring=".8 .1 8" size=".05 .08 .05"/>
//        small puffs on a ring: the ring's radius and height, and how many
//   <Strands hues="gold teal" ring=".66" y=".42" count="13"/>
//        short tubes strewn over a ring
//   <Arms hue="purple" count="6" r=".2"/>
//        tubes that reach out below, as an octopus has them
//   <Mesh hue="blue" corners="0 0 0 0 1 0 …" faces0="0 1 2 …" faces1="…" faces2="…" faces3="…"/>
//        triangles of a model from a 3D program: the place and normal of each corner, then three corners for each
//        triangle, also for each of the rougher forms
//
// Use the fineness 1 for things that are seen closely, more for pictures, less for things in a heap. Returns false if
// the XML is damaged, describes nothing or has an unknown part.
bool BuildSolid(std::string_view xml, MeshShape& mesh, float fineness = 1);
// The fineness of the rougher forms that a thing has for when it is small on the screen.
inline constexpr std::array<float, 3> kRougher{0.7f, 0.5f, 0.3f};

}  // namespace engine
