#include "sheet.h"

#include <algorithm>
#include <set>
#include <vector>

#include "engine/data/cipher.h"
#include "engine/data/text.h"
#include "engine/draw/picture.h"
#include "engine/files/files.h"
#include "parallel.h"
#include "picture.h"
#include "run.h"
#include "sources.h"

using namespace engine;

namespace {
constexpr int kCell = 150, kColumns = 10;
}  // namespace

void DrawSheet(const std::string& folder, const std::string& png, const std::string& background) {
  const bool scenery = folder.find("SpriteAtlas") != folder.npos;
  std::vector<std::pair<std::string, std::string>> sources;
  const auto names = ListFiles(folder, true);
  std::set<std::string> shown;  // by other drawings
  for (auto& name : names)
    if (name.ends_with(".svg"))
      for (auto& picture : ShownPictures(ReadWhole(folder + "/" + name)))
        shown.insert(name.substr(0, name.rfind('/') + 1) + picture);
  for (auto& name : names) {
    const bool solid = name.ends_with(".solid"), drawn = IsDrawing(name) && !shown.contains(name);
    if (!solid && !drawn) continue;
    const std::string own = name.substr(0, name.rfind('.')), path = folder + "/" + name;
    const std::string source = drawn ? ReadDrawing(path) : ReadWhole(path);
    if (solid && !scenery)
      sources.emplace_back(own, source);
    else
      for (auto& one : (solid ? SplitLooks : SplitHues)(own, source)) sources.push_back(std::move(one));
  }
  std::vector<std::string> cells(sources.size());
  Parallel(sources.size(), [&](size_t i) {
    auto& [name, svg] = sources[i];
    auto left = int(i) % kColumns * kCell, top = int(i) / kColumns * (kCell + 20);
    std::string image;
    try {
      auto picture = (svg.find("<svg") != svg.npos ? DrawPicture : scenery ? DrawScenery : DrawSolid)(name, svg, 1);
      image = WritePng({picture.width, picture.height, std::move(picture.pixels)});
      image = Format("<image x=\"{0}\" y=\"{1}\" width=\"{2}\" height=\"{2}\" href=\"data:image/png;base64,{3}\"/>",
                     left + 9, top + 6, kCell - 18, ToBase64(image));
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
