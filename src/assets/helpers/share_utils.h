#pragma once
#include <string>
#include <string_view>
#include "engine/draw/picture.h"

// Lets players share pictures of what they have made, with the game's logo in a corner.
namespace ShareUtils {

bool CanShare();  // true if this device can share pictures
// Adds the watermark, saves the picture as a file and opens the device's window for sharing. The last two pictures stay
// on the device. If nothing was shared, logs that and returns false.
bool ShareImg(engine::Picture picture, std::string_view shareTitle, std::string_view shareContent,
              std::string_view shareSubject, std::string_view waterMarkPath = "");
engine::Picture GetWatermark(std::string_view waterMarkPath = "");  // empty if there is none
// Draws the watermark with these distances in pixels from the right and the lower edge. Whatever exceeds the picture is
// cut off.
void AddWatermark(engine::Picture& background, const engine::Picture& watermark, int32_t foffsetX, int32_t offsetY);

}  // namespace ShareUtils
