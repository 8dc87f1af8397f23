#include "sheet.h"

#include <algorithm>
#include <vector>

#define STB_IMAGE_WRITE_IMPLEMENTATION
#include <stb/stb_image_write.h>

#include "engine/data/cipher.h"
#include "engine/data/text.h"
#include "engine/files/files.h"
#include "parallel.h"
#include "picture.h"
#include "run.h"

using namespace engine;

namespace {

constexpr int kCell = 150, kColumns = 10;

std::string Png(const Picture& picture) {
  std::vector<uint32_t> pixels;  // not premultiplied, the first row at the top
  for (int y = picture.height - 1; y >= 0; --y)
    for (int x = 0; x < picture.width; ++x) {
      uint32_t p = picture.pixels[size_t(y * picture.width + x)], a = p >> 24, out = a << 24;
      for (int shift : {0, 8, 16})
        if (a) out |= std::min(255u, (p >> shift & 255) * 255 / a) << shift;
      pixels.push_back(out);
    }
  std::string png;
  stbi_write_png_to_func(
      [](void* to, void* data, int size) {
        static_cast<std::string*>(to)->append(static_cast<char*>(data), size_t(size));
      },
      &png, picture.width, picture.height, 4, pixels.data(), picture.width * 4);
  return png;
}

}  // namespace

void DrawSheet(const std::string& folder, const std::string& png, const std::string& background) {
  const bool scenery = folder.find("SpriteAtlas") != folder.npos;
  std::vector<std::pair<std::string, std::string>> sources;
  for (auto& name : ListFiles(folder, true)) {
    std::string svg;
    if (ReadFile(folder + "/" + name, svg) != FileResult::Done) continue;
    bool solid = name.ends_with(".solid");
    std::string own = name.substr(0, name.rfind('.'));
    if (solid && !scenery) sources.emplace_back(own, svg);
    if (!(solid && scenery) && !name.ends_with(".svg")) continue;
    for (auto& one : (solid ? SplitLooks : SplitHues)(own, svg)) sources.push_back(std::move(one));
  }
  std::vector<std::string> cells(sources.size());
  Parallel(sources.size(), [&](size_t i) {
    auto& [name, svg] = sources[i];
    auto left = int(i) % kColumns * kCell, top = int(i) / kColumns * (kCell + 20);
    std::string image;
    try {
      image = Format("<image x=\"{0}\" y=\"{1}\" width=\"{2}\" height=\"{2}\" href=\"data:image/png;base64,{3}\"/>",
                     left + 9, top + 6, kCell - 18,
                     ToBase64(Png((svg.find("<svg") != svg.npos ? DrawPicture
                                   : scenery                    ? DrawScenery
                                                                : DrawSolid)(name, svg, 1))));
    } catch (const std::exception& e) {
      std::fprintf(stderr, "%s: %s\n", name.c_str(), e.what());
    }
    cells[i] = Format(
        "{0}<text x=\"{1}\" y=\"{2}\" text-anchor=\"middle\" font-size=\"13\" font-family=\"Noto Sans\" "
        "fill=\"#3A1B4E\">{3}</text>",
        image, left + kCell / 2, top + kCell + 8, name);
  });
  int rows = (int(sources.size()) + kColumns - 1) / kColumns;
  std::string svg = Format("<svg xmlns=\"http://www.w3.org/2000/svg\" width=\"{0}\" height=\"{1}\">", kColumns * kCell,
                           std::max(1, rows) * (kCell + 20));
  svg += Format("<rect width=\"100%\" height=\"100%\" fill=\"{0}\"/>", background);
  for (auto& cell : cells) svg += cell;
  ReplaceFile(png, Run({"rsvg-convert", "--unlimited"}, svg + "</svg>"));
}
