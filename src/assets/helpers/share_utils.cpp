/*
 * Marks a picture with a logo, saves it as a JPEG and hands the file to the platform's sharing.
 * ShareImg runs these steps in order and stops with a logged error if the file can't be written. A
 * watermark that can't be loaded is no failure: the empty picture draws nothing, and sharing goes
 * on without it.
 */
#include "assets/helpers/share_utils.h"

#include <algorithm>

#include "assets/file_paths.h"
#include "core/debug_util.h"
#include "core/services/away_service.h"
#include "engine/data/text.h"
#include "engine/draw/atlas_file.h"
#include "engine/files/files.h"
#include "engine/platform/platform.h"
#include "engine/scene/asset.h"

using namespace engine;

namespace ShareUtils {
namespace {

constexpr const char* SHARE_IMG_NAME = "shared_img{0}.jpg";
constexpr const char* SHARE_PATH = "Share";
constexpr const char* deafaultWaterMarkImgPath = "UI/Basic/Login/logo";
constexpr int jpgQuality = 100;
// Alternates between 1 and 0, so each new file replaces the one before the last.
int32_t index = 1;  // number of the next file

// Blends two colours with premultiplied alpha.
uint32_t Over(uint32_t mark, uint32_t below) {
  const uint32_t clear = 255 - (mark >> 24);
  uint32_t mixed = 0;
  for (int shift = 0; shift < 32; shift += 8) {
    // Adding 127 rounds the division: with a mark of alpha 128 and value 100 over 200, clear is
    // 127 and the sum is 100 + 25527 / 255 = 200. The min below keeps a sum above 255 from
    // spilling into the next channel.
    uint32_t part = (mark >> shift & 255) + ((below >> shift & 255) * clear + 127) / 255;
    mixed |= std::min(part, 255u) << shift;
  }
  return mixed;
}

}  // namespace

// Without anything to share, Platform::Share only returns whether the device can.
bool CanShare() { return Platform::Get().Share({}); }
Picture GetWatermark(std::string_view waterMarkPath) {
  Picture mark;
  std::string bytes;
  if (!ReadAssetBytes("texture", waterMarkPath.empty() ? deafaultWaterMarkImgPath : waterMarkPath, bytes) ||
      !ReadTexture(bytes, mark.width, mark.height, mark.pixels))
    return {};
  return mark;
}
void AddWatermark(Picture& background, const Picture& watermark, int32_t foffsetX, int32_t offsetY) {
  const int32_t left = background.width - watermark.width - foffsetX;
  // Both loops start and end where the two pictures overlap. If left is -50, x starts at 50, so no
  // index leaves the background.
  for (int32_t y = std::max(0, -offsetY); y < std::min(watermark.height, background.height - offsetY); ++y)
    for (int32_t x = std::max(0, -left); x < std::min(watermark.width, background.width - left); ++x) {
      auto& below = background.pixels[size_t(y + offsetY) * size_t(background.width) + size_t(x + left)];
      below = Over(watermark.pixels[size_t(y) * size_t(watermark.width) + size_t(x)], below);
    }
}
bool ShareImg(Picture picture, std::string_view shareTitle, std::string_view shareContent,
              std::string_view shareSubject, std::string_view waterMarkPath) {
  // The picture was passed by value, so the caller's own stays unmarked.
  AddWatermark(picture, GetWatermark(waterMarkPath), 0, 0);
  const std::string path =
      FilePathTools::platformDownloadPath() + "/" + SHARE_PATH + "/" + Format(SHARE_IMG_NAME, index);
  const std::string file = WriteJpeg(picture, jpgQuality);
  if (file.empty() || ReplaceFile(path, file) != FileResult::Done)
    return DebugUtil::LogError("{0} could not be saved", path), false;
  // Reached only after a successful save; a failed one uses the same name again next time.
  index = 1 - index;
  DebugUtil::Log("file saved : {0}", path);
  Away::Get().RegisterPauseReason(PauseReasonMask::Share);
  if (Platform::Get().Share({std::string(shareContent), path, std::string(shareTitle), std::string(shareSubject)}))
    return true;
  DebugUtil::LogError("sharing isn't supported on this device");
  return false;
}

}  // namespace ShareUtils
