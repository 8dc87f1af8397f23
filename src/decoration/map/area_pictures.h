#pragma once
#include <memory>

class DecoArea;
class DecoItem;
namespace engine {
struct Sprite;
}

// Returns the picture of a building, or of a plain house if that picture is missing. Null if the table names none.
std::shared_ptr<const engine::Sprite> DecoPicture(const DecoItem& item);

// The same for lists: a small picture that loads quickly.
std::shared_ptr<const engine::Sprite> DecoIcon(const DecoItem& item);
// Returns the picture that stands for an area: its main building.
std::shared_ptr<const engine::Sprite> DecoIcon(const DecoArea& area);

// Copies the pictures that an area shows now onto a texture of their own and unloads the area's atlas, which contains
// all looks and takes three times the memory. Returns true if the pictures have changed.
bool GatherPictures(const DecoArea& area);
void ForgetPictures();
