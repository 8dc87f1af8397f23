#pragma once
#include <memory>

class DecoArea;
class DecoItem;
namespace engine {
struct Sprite;
}

// The picture of a building; a house until its own is drawn.
std::shared_ptr<const engine::Sprite> DecoPicture(const DecoItem& item);

// The same for lists: small, and quick to be there.
std::shared_ptr<const engine::Sprite> DecoIcon(const DecoItem& item);
// An area is known by its greatest building.
std::shared_ptr<const engine::Sprite> DecoIcon(const DecoArea& area);

// Copies what stands in an area now onto a texture of its own and lets go of the area's atlas, which has all looks and
// takes three times the memory. True: the pictures are others now.
bool GatherPictures(const DecoArea& area);
void ForgetPictures();
