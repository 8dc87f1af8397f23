#pragma once
#include <string>
#include <string_view>
#include "engine/draw/picture.h"

// Players send pictures of what they have made, with the game's name in a corner.
namespace ShareUtils {

bool CanShare();  // there is a window for it on this device
// Stamps it, keeps it as a file and opens the device's window for sharing. The last two pictures stay on the device.
// False, with a line in the log: nothing was shared.
bool ShareImg(engine::Picture picture, std::string_view shareTitle, std::string_view shareContent,
              std::string_view shareSubject, std::string_view waterMarkPath = "");
engine::Picture GetWatermark(std::string_view waterMarkPath = "");  // empty when there is none
// Puts the mark so many pixels from the right and the lower edge. What would lie beyond the picture is cut off.
void AddWatermark(engine::Picture& background, const engine::Picture& watermark, int32_t foffsetX, int32_t offsetY);

}  // namespace ShareUtils
