/*
 * Collects the sketches of textures and solids below a folder, draws them in parallel into cells
 * of one SVG grid, and lets rsvg-convert turn that into the PNG. The pictures are embedded in the
 * SVG as Base64, so no temporary files are needed.
 */
#include "sheet.h"

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <stdexcept>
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
constexpr int kCell = 150;
}  // namespace

void DrawSheet(const std::string& content, const std::string& folder, const std::string& png,
               const std::string& background) {
  // The slash keeps a folder "a/b" from also matching files in "a/bc".
  const std::string below = folder.ends_with('/') ? folder : folder + "/";
  std::vector<Sketch> sketches;
  for (auto& [name, bundle] : FindSources(content).bundles)
    for (auto& file : bundle.files)
      if (file.address.starts_with(below) && (file.Kind() == "texture" || file.Kind() == "solid"))
        for (auto& sketch : InFile(file.path, [&] { return SketchesOf(file); })) sketches.push_back(std::move(sketch));
  if (sketches.empty()) throw std::runtime_error(Format("there are no pictures in {0}/{1}", content, folder));
  std::vector<std::string> cells(sketches.size());
  // At least 10 columns; from 121 pictures on, the grid has about as many columns as rows.
  const int columns = std::max(10, int(std::sqrt(sketches.size())));
  // Each call writes just its own cell, so the calls need no lock and the order of the sketches is
  // kept.
  Parallel(sketches.size(), [&](size_t i) {
    const std::string& name = sketches[i].name;
    // With 10 columns, picture 23 is in column 3 of row 2, at left 450 and top 340. The extra 20
    // are for the name.
    auto left = int(i) % columns * kCell, top = int(i) / columns * (kCell + 20);
    std::string image;
    // A picture that can't be drawn leaves its cell with the name alone, and the others still
    // appear.
    try {
      auto picture = Draw(sketches[i], 1);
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
  // Rounds up, so that 23 pictures in 10 columns get 3 rows.
  int rows = (int(sketches.size()) + columns - 1) / columns;
  std::string svg = Format("<svg xmlns=\"http://www.w3.org/2000/svg\" width=\"{0}\" height=\"{1}\">", columns * kCell,
                           std::max(1, rows) * (kCell + 20));
  svg += Format("<rect width=\"100%\" height=\"100%\" fill=\"{0}\"/>", background);
  for (auto& cell : cells) svg += cell;
  ReplaceFile(png, Run({"rsvg-convert", "--unlimited"}, svg + "</svg>"));
}
