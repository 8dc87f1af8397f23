#pragma once
#include <memory>
#include <string>

class DecoArea;
class DecoItem;
namespace engine {
struct Sprite;
}

// Returns the picture of a building, or of a plain house if that picture is missing. Null if the table names none.
std::shared_ptr<const engine::Sprite> DecoPicture(const DecoItem& item);

// The same for lists: a small picture that loads quickly.
std::shared_ptr<const engine::Sprite> DecoIcon(const DecoItem& item);
// Returns the picture that stands for an area: the one that its row names, or else its main building.
std::shared_ptr<const engine::Sprite> DecoIcon(const DecoArea& area);
// Returns a picture that the row of an area, a theme or a festival names. Null if no AreaIconAtlas contains it.
std::shared_ptr<const engine::Sprite> AreaIcon(const std::string& name);

// Copies the pictures that an area shows now onto a texture of their own and unloads the area's atlas, which contains
// all looks and takes three times the memory. Returns true if the pictures have changed.
bool GatherPictures(const DecoArea& area);
void ForgetPictures();
