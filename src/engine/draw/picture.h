#pragma once
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

// Pixels as textures take them: premultiplied RGBA, the first row at the bottom.
struct Picture {
  int width = 0, height = 0;
  std::vector<uint32_t> pixels;
};

// A PNG or JPEG file, up to 4096 pixels each way. False: damaged, or something else.
bool ReadPicture(std::string_view file, Picture& picture);
std::string WritePng(const Picture& picture);
std::string WriteJpeg(const Picture& picture, int quality = 90);

}  // namespace engine
