#pragma once
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

// Pixels in the format of textures: premultiplied RGBA, the first row at the bottom.
struct Picture {
  int width = 0, height = 0;
  std::vector<uint32_t> pixels;
};

// Reads a PNG or JPEG file of at most 4096 x 4096 pixels. Returns false if it is damaged, larger or of another type.
bool ReadPicture(std::string_view file, Picture& picture);
std::string WritePng(const Picture& picture);
std::string WriteJpeg(const Picture& picture, int quality = 90);

}  // namespace engine
