/*
 * Turns SVG drawings and bitmaps into finished pictures with outline, inner light and shadow, in
 * the colours of one shared palette. LoadPalette has to fill that palette first, because colour
 * names, gradients and inks are looked up in it while drawing. ReadDrawing and ReadBitmap make an
 * SVG that holds the pictures it shows, SketchesOf splits a source into its hues or looks, and
 * Draw hands a sketch to the function for its look. DrawPicture edits the SVG as text, has librsvg
 * and cairo draw it, and adds the effects on a Canvas. Settings travel as data-* attributes of the
 * root element.
 */
#include "picture.h"

#include <librsvg/rsvg.h>

#include <algorithm>
#include <array>
#include <cmath>
#include <map>
#include <memory>
#include <stdexcept>

#include "canvas.h"
#include "engine/data/cipher.h"
#include "engine/data/text.h"
#include "engine/draw/picture.h"
#include "engine/files/files.h"
#include "engine/scene/setting.h"
#include "outline.h"
#include "sources.h"

using engine::Format;
using engine::Replace;
using engine::Split;

namespace {

// The colours stay text, '#' and six hex digits, so that they can be pasted into an SVG as they
// are. Rgb converts them where numbers are needed.
struct Hue {
  std::string light, base, shade, line;
};
// LoadPalette writes this without a lock, so it must be done before pictures are drawn on several
// threads. std::less<> lets FindHue search with a string_view without building a string.
std::map<std::string, Hue, std::less<>> palette;

const Hue& FindHue(std::string_view name) {
  auto at = palette.find(name);
  if (at == palette.end()) throw std::runtime_error("unknown hue: " + std::string(name));
  return at->second;
}
// Skips the '#' and needs six digits after it: "#ff8000" gives 1, 0.502 and 0.
std::array<float, 3> Rgb(const std::string& hex) {
  auto bits = std::stoul(hex.substr(1), nullptr, 16);
  return {float(bits >> 16 & 255) / 255, float(bits >> 8 & 255) / 255, float(bits & 255) / 255};
}

// The result is a view into the text, from "<svg" up to but without the '>'. It is invalid as soon
// as the text is changed, so callers that edit the SVG copy it or look it up again.
std::string_view RootOf(std::string_view svg) {
  auto open = svg.find("<svg");
  if (open == svg.npos) throw std::runtime_error("not an SVG file");
  return svg.substr(open, svg.find('>', open) - open);
}
// Returns an attribute as it is written, with the blank before it and its quotes. Empty if there is none.
std::string_view FindAttribute(std::string_view element, std::string_view name) {
  // The blank in front keeps "width" from matching inside "stroke-width". Blank, '=' and opening
  // quote are the 3 characters besides the name that are skipped to reach the value.
  for (const char* quote : {"\"", "'"})
    for (const char* blank : {" ", "\n", "\t"})
      if (auto at = element.find(Format("{0}{1}={2}", blank, name, quote)); at != element.npos)
        return element.substr(at, element.find(quote, at + name.size() + 3) + 1 - at);
  return {};
}
// Cuts off the blank, the name, '=' and both quotes: from ' width="20"', 11 characters long, it
// takes 11 - 5 - 4 = 2 characters from position 8, "20". A missing attribute and an empty one both
// give "".
std::string Attribute(std::string_view element, std::string_view name) {
  const auto found = FindAttribute(element, name);
  return found.empty() ? "" : std::string(found.substr(name.size() + 3, found.size() - name.size() - 4));
}
// The default doubles as the place for the result: without text it is returned untouched,
// otherwise ParseNumber writes the value into it.
float Number(std::string_view element, std::string_view name, float otherwise) {
  const std::string text = Attribute(element, name);
  if (!text.empty() && !engine::ParseNumber(text, otherwise))
    throw std::runtime_error(Format("{0} must be a number", name));
  return otherwise;
}
// Accepts "0 0 100 50" as well as "0,0,100,50". Words that aren't numbers are dropped without an
// error, so callers check how many numbers they got.
std::vector<float> Numbers(std::string text) {
  std::ranges::replace(text, ',', ' ');
  std::vector<float> numbers;
  for (auto word : Split(text, ' ', false))
    if (float v = 0; engine::ParseNumber(word, v)) numbers.push_back(v);
  return numbers;
}

// Replaces names such as $gold.line by their colours.
void FillColors(std::string& svg) {
  auto skipLetters = [&](size_t at) {
    while (at < svg.size() && std::isalpha(uint8_t(svg[at]))) ++at;
    return at;
  };
  for (size_t at = 0; (at = svg.find('$', at)) != svg.npos;) {
    // In "$gold.line" at position 0, dot is 5 and end is 10, which gives the hue "gold" and the
    // step "line". Both parts end at the first character that isn't a letter, so a hue with a
    // digit or '_' in its name can't be used this way.
    const size_t dot = skipLetters(at + 1), end = skipLetters(dot + 1);
    if (dot == at + 1 || svg[dot] != '.' || end == dot + 1) {  // a price
      ++at;
      continue;
    }
    const Hue& hue = FindHue(std::string_view(svg).substr(at + 1, dot - at - 1));
    std::string_view step = std::string_view(svg).substr(dot + 1, end - dot - 1);
    svg.replace(at, end - at,
                step == "light"   ? hue.light
                : step == "base"  ? hue.base
                : step == "shade" ? hue.shade
                                  : hue.line);
  }
}
// Returns the definitions of the gradients that a picture uses: url(#gold), #gold-soft, #gold-deep and #gold-ball.
// Leaves out those that it defines itself.
std::string Gradients(std::string_view svg) {
  std::string defs;
  // The closing bracket is part of the search, so that url(#gold-soft) doesn't count as a use of
  // "gold".
  auto used = [&](const std::string& id) {
    return svg.find("#" + id + ")") != svg.npos && svg.find(" id=\"" + id + "\"") == svg.npos;
  };
  auto stops = [](std::array<std::pair<const char*, std::string>, 3> all) {
    std::string text;
    for (auto& [offset, color] : all) text += Format("<stop offset=\"{0}\" stop-color=\"{1}\"/>", offset, color);
    return text;
  };
  for (auto& [name, hue] : palette) {
    // Runs from the top to the bottom of the shape that it fills, with the middle colour at 55% of
    // the height. With b equal to c, as in "-soft" and "-deep", the lower part is a flat colour.
    auto straight = [&](const std::string& id, const std::string& a, const std::string& b, const std::string& c) {
      if (used(id))
        defs += Format("<linearGradient id=\"{0}\" x1=\"0\" y1=\"0\" x2=\"0\" y2=\"1\">{1}</linearGradient>", id,
                       stops({{{"0", a}, {".55", b}, {"1", c}}}));
    };
    straight(name, hue.light, hue.base, hue.shade);
    straight(name + "-soft", hue.light, hue.base, hue.base);
    straight(name + "-deep", hue.base, hue.shade, hue.shade);
    if (used(name + "-ball"))
      defs += Format("<radialGradient id=\"{0}-ball\" cx=\".38\" cy=\".28\" r=\".8\">{1}</radialGradient>", name,
                     stops({{{"0", hue.light}, {".5", hue.base}, {"1", hue.shade}}}));
  }
  return "<defs>" + defs + "</defs>";
}

// The settings of a drawing's root element, in units of the drawing.
struct Wishes {
  // The initialisers below rely on this order of the fields only in that it is the order in which
  // they run. None of these lists has a fixed length by itself, because Numbers returns what it
  // finds.
  std::vector<float> box, light, slice;
  std::vector<float> shadow;  // across, down, blur, strength
  float scale, outline = 0;
  std::string ink = "brown";  // the outline's hue
  float shape;                // negative: no outlines
  bool page;

  explicit Wishes(const std::string& root)
      : box(Numbers(Attribute(root, "viewBox"))),
        light(Numbers(Attribute(root, "data-light"))),
        slice(Numbers(Attribute(root, "data-slice"))),
        shadow(Numbers(Attribute(root, "data-shadow"))),
        scale(Number(root, "data-scale", 1)),
        shape(Number(root, "data-shape", -1)),
        page(!Attribute(root, "data-page").empty()) {
    if (box.size() != 4) throw std::runtime_error("the SVG has neither a viewBox nor a size");
    // Fills up missing numbers with 0, so shadow[3] can be read without a check, and a strength of
    // 0 means no shadow.
    shadow.resize(4);
    const std::string text = Attribute(root, "data-outline");
    // Expects a hue and a width, such as "brown 3". With more or fewer words, the width stays 0
    // and there is no outline.
    if (auto words = Split(text, ' ', false); words.size() == 2) {
      ink = words[0];
      engine::ParseNumber(words[1], outline);
    }
  }
  // Returns the margin that the outline and the shadow need around the drawing.
  float Room() const {
    // An outline of 3 with the shadow "0 4 4 .3" needs 3 + 4 + 4 * 2.6 + 2 = 19.4, rounded up to
    // 20 units on each side. Without either effect the drawing gets no margin at all.
    if (outline <= 0 && shadow[3] <= 0) return 0;
    return std::ceil(outline + std::max(std::abs(shadow[0]), std::abs(shadow[1])) + shadow[2] * 2.6f + 2);
  }
};

// Makes a C function that releases something into a deleter type. As the function is part of the
// type, a Held needs no room for a function pointer, and unique_ptr doesn't call it for null.
template <class T, auto kFree>
struct Free {
  void operator()(T* held) const { kFree(held); }
};
template <class T, auto kFree>
using Held = std::unique_ptr<T, Free<T, kFree>>;

Held<RsvgHandle, g_object_unref> Parse(const std::string& svg) {
  // The stream reads the string in place instead of copying it. That works because the handle is
  // loaded completely before this function returns, while the caller still holds the string.
  Held<GInputStream, g_object_unref> in{g_memory_input_stream_new_from_data(svg.data(), gssize(svg.size()), nullptr)};
  GError* fault = nullptr;
  // The flag lifts the size limits of the XML parser, which embedded pictures can exceed as long
  // base64 attributes.
  Held<RsvgHandle, g_object_unref> drawing{
      rsvg_handle_new_from_stream_sync(in.get(), nullptr, RSVG_HANDLE_FLAG_UNLIMITED, nullptr, &fault)};
  // Takes over the error before the check below, so that it is freed when the exception leaves,
  // too. The message has been copied into the exception by then.
  const Held<GError, g_error_free> held{fault};
  if (!drawing) throw std::runtime_error(Format("not a valid SVG: {0}", fault->message));
  rsvg_handle_set_dpi(drawing.get(), 96);  // as drawing programs have it, instead of 90
  return drawing;
}

// Draws the box with a margin of `room` units, and `pixels` pixels for each unit.
Canvas Rasterize(std::string svg, const std::vector<float>& box, float room, float pixels) {
  float wide = box[2] + 2 * room, high = box[3] + 2 * room;
  // Most drawing programs write a size, too, and people who write a drawing by hand forget the namespace.
  for (const char* own : {"xmlns", "viewBox", "width", "height"})
    if (const auto found = FindAttribute(RootOf(svg), own); !found.empty())
      svg.erase(size_t(found.data() - svg.data()), found.size());
  // The old attributes had to go first, because an element with the same attribute twice isn't
  // valid XML. The new viewBox includes the margin: a box of 100 x 50 with a room of 20 becomes
  // 140 x 90, starting 20 units further left and up.
  svg.insert(svg.find("<svg") + 4,
             Format(" xmlns=\"http://www.w3.org/2000/svg\" viewBox=\"{0} {1} {2} {3}\" width=\"{2}\" height=\"{3}\"",
                    box[0] - room, box[1] - room, wide, high));
  // Pictures that it shows are drawn pixel by pixel and doubled afterwards, because enlarging would blur them.
  const int times = pixels == 2 && svg.find("<image") != svg.npos ? 2 : 1;
  // With times = 2, a picture of 280 x 180 pixels is drawn at 140 x 90, and the loop below writes
  // each pixel twice across and down. An odd size loses its last pixel here.
  const auto w = int(std::lround(wide * pixels)) / times, h = int(std::lround(high * pixels)) / times;
  // Draws in this process, because starting a program for each picture would take longer than drawing it.
  const auto drawing = Parse(svg);
  Held<cairo_surface_t, cairo_surface_destroy> surface{cairo_image_surface_create(CAIRO_FORMAT_ARGB32, w, h)};
  Held<cairo_t, cairo_destroy> pen{cairo_create(surface.get())};
  // Width and height have been rounded to whole pixels separately, so each gets its own factor;
  // the drawing then fills the surface exactly.
  cairo_scale(pen.get(), double(w) / wide, double(h) / high);
  const RsvgRectangle whole{0, 0, wide, high};
  if (!rsvg_handle_render_document(drawing.get(), pen.get(), &whole, nullptr))
    throw std::runtime_error("can't draw the SVG");
  // Cairo requires this before its pixels are read directly, since drawing may still be pending.
  cairo_surface_flush(surface.get());
  std::vector<uint32_t> straight;
  straight.reserve(size_t(w * h * times * times));
  for (int y = 0; y < h * times; ++y) {
    // The stride is in bytes and may be larger than the row, so the row is found by bytes before
    // the cast. y / times is computed first and repeats a row when doubling.
    const auto* row = reinterpret_cast<const uint32_t*>(cairo_image_surface_get_data(surface.get()) +
                                                        y / times * cairo_image_surface_get_stride(surface.get()));
    for (int x = 0; x < w * times; ++x) {
      // Cairo stores colours multiplied by alpha, with blue in the lowest byte. This divides alpha
      // out again, rounded, and swaps red and blue: 0x80400000 becomes 0x80000080. Fully
      // transparent pixels become 0 instead of dividing by zero.
      const uint32_t pixel = row[x / times], alpha = pixel >> 24;
      auto part = [&](int shift) { return alpha ? ((pixel >> shift & 255) * 255 + alpha / 2) / alpha : 0; };
      straight.push_back(alpha << 24 | part(0) << 16 | part(8) << 8 | part(16));
    }
  }
  return Canvas(straight, w * times, h * times);
}

// Returns outlines in screen units from the middle of the picture, with y upwards.
std::vector<std::vector<engine::Vec2>> OutlinesOf(const Canvas& canvas, float tolerance, float units) {
  auto outlines = TraceOutlines(canvas.Alpha(), canvas.Width(), canvas.Height(), tolerance);
  engine::Vec2 middle{float(canvas.Width()) / 2, float(canvas.Height()) / 2};
  // On a canvas of 200 x 100 pixels with 0.5 units per pixel, the upper left corner (0, 0) becomes
  // (-50, 25). The margin doesn't shift the result, as it is the same on all sides.
  for (auto& outline : outlines)
    for (auto& p : outline) p = engine::Vec2{p.x - middle.x, middle.y - p.y} * units;
  return outlines;
}

// Replaces the placeholder "hue" in three places: colours such as $hue.line, gradients such as
// url(#hue-soft), and values that start with it, such as data-outline="hue 3". This must happen
// before FillColors, which would look for a hue of that name. Without data-hues the drawing keeps
// its name; otherwise Box becomes Box_gold and so on.
std::vector<std::pair<std::string, std::string>> SplitHues(const std::string& name, const std::string& svg) {
  std::string hues = Attribute(RootOf(svg), "data-hues");
  if (hues.empty()) return {{name, svg}};
  std::vector<std::pair<std::string, std::string>> all;
  for (auto hue : Split(hues, ' ', false)) {
    std::string text = Replace(svg, "$hue.", Format("${0}.", hue));
    text = Replace(text, "(#hue", Format("(#{0}", hue));
    for (const char* outline : {"\"{0} ", "'{0} "}) text = Replace(text, Format(outline, "hue"), Format(outline, hue));
    all.emplace_back(Format("{0}_{1}", name, hue), std::move(text));
  }
  return all;
}

// Returns a PNG or JPEG as SVG files contain it.
std::string ReadData(const std::string& path, engine::Picture& picture) {
  // Decoding checks the file and gives the caller its size; what gets embedded are the original
  // bytes. The type comes from the first bytes, not from the file's ending.
  const std::string bytes = ReadWhole(path);
  if (!engine::ReadPicture(bytes, picture))
    throw std::runtime_error(
        "damaged, too large or in CMYK: save it as PNG, or as JPEG in RGB, with at most 4096 x 4096 pixels");
  return Format("data:image/{0};base64,{1}", bytes.starts_with("\x89PNG") ? "png" : "jpeg", engine::ToBase64(bytes));
}

}  // namespace

void LoadPalette(const std::string& path) {
  std::string text;
  if (engine::ReadFile(path, text) != engine::FileResult::Done)
    throw std::runtime_error("can't read the palette " + path);
  for (auto line : Split(text, '\n', false)) {
    auto words = Split(line, ' ', false);
    // A line is a name and its light, base, shade and line colours, separated by blanks. Comments
    // and lines with fewer than five words are skipped, and a repeated name replaces the earlier
    // colours.
    if (words.size() < 5 || words[0].starts_with('#')) continue;
    Hue& hue = palette[std::string(words[0])];
    hue = {std::string(words[1]), std::string(words[2]), std::string(words[3]), std::string(words[4])};
    // Templates use the same names for the same colours.
    for (auto& [step, hex] :
         {std::pair("light", hue.light), {"base", hue.base}, {"shade", hue.shade}, {"line", hue.line}}) {
      engine::Color known;
      auto [r, g, b] = Rgb(hex);
      // Only names that ParseSetting accepts are compared, so a hue that templates don't know is
      // no error.
      if (engine::ParseSetting(Format("{0}.{1}", words[0], step), known) && known != engine::Color{r, g, b})
        throw std::runtime_error(Format("{0}: {1}.{2} has another colour in templates", path, words[0], step));
    }
  }
}

std::vector<std::pair<std::string, std::string>> ShownPictures(const std::string& path, const std::string& svg) {
  std::vector<std::pair<std::string, std::string>> links;
  // Moving on by one character is enough to leave this "<image" behind and find the next one.
  for (size_t at = 0; (at = svg.find("<image", at)) != svg.npos; ++at) {
    const std::string_view image = std::string_view(svg).substr(at, svg.find('>', at) - at);
    std::string link = Attribute(image, "href");
    if (link.empty()) link = Attribute(image, "xlink:href");
    if (link.empty() || link.starts_with("data:")) continue;
    const Held<char, g_free> name{g_uri_unescape_string(link.c_str(), nullptr)};  // "My%20photo.jpg"
    // Keeps the link as written, because ReadDrawing searches the text for it, next to the decoded
    // path: "My%20photo.jpg" in art/Box.svg gives "art/My photo.jpg". Without a '/', npos + 1 is 0
    // and the folder is empty. A link with a broken escape has no decoded name and is used as it
    // is.
    links.emplace_back(link, path.substr(0, path.rfind('/') + 1) + (name ? name.get() : link));
  }
  return links;
}

std::string ReadDrawing(const std::string& path) {
  std::string svg = ReadWhole(path);
  // Drawing programs write the size of a picture. The viewBox may be in other units, such as millimetres, or missing.
  const std::string root(RootOf(svg));
  const auto box = Numbers(Attribute(root, "viewBox"));
  const bool boxed = box.size() == 4, scaled = !Attribute(root, "data-scale").empty();
  double width = 0, height = 0;
  // A data-scale that is already there wins over the written size. Otherwise width="100mm" with a
  // viewBox 100 wide gives 378 pixels at 96 dpi, so a scale of about 3.78. Without a viewBox, the
  // size in pixels becomes the viewBox. If librsvg can't tell a size, the text stays as it is, and
  // Wishes throws later if the viewBox is missing.
  if ((!boxed || (!scaled && !Attribute(root, "width").empty())) &&
      rsvg_handle_get_intrinsic_size_in_pixels(Parse(svg).get(), &width, &height))
    svg.insert(svg.find("<svg") + 4, boxed ? Format(" data-scale=\"{0}\"", std::min(width / box[2], height / box[3]))
                                           : Format(" viewBox=\"0 0 {0} {1}\"", width, height));
  for (auto& [link, shown] : ShownPictures(path, svg)) {
    if (!engine::FileExists(shown))
      throw std::runtime_error(Format("shows {0}, which isn't in this folder: embed the picture instead", link));
    engine::Picture picture;
    const auto data = InFile("shows " + link, [&] { return ReadData(shown, picture); });
    // Includes the quotes in the search, so that the same words elsewhere in the drawing, or a
    // longer link that contains this one, stay unchanged.
    for (const char* quoted : {"\"{0}\"", "'{0}'"}) svg = Replace(svg, Format(quoted, link), Format(quoted, data));
  }
  return svg;
}

std::string ReadBitmap(const std::string& path) {
  engine::Picture picture;
  const std::string shown = ReadData(path, picture);
  // Outside of atlases, nothing remembers the size of a picture whose transparent edges were cut off.
  const bool page = path.find("SpriteAtlas/") == path.npos;
  return Format("<svg viewBox=\"0 0 {0} {1}\"{2}><image width=\"{0}\" height=\"{1}\" href=\"{3}\"/></svg>",
                picture.width, picture.height, page ? " data-page=\"true\"" : "", shown);
}

std::vector<Sketch> SketchesOf(const SourceFile& file) {
  if (file.Kind() != "texture" && file.Kind() != "solid")
    throw std::runtime_error("an atlas can only contain pictures");
  const std::string source = ReadSource(file.path);
  const bool drawing = source.find("<svg") != source.npos, icon = file.ending == "icon";
  // Toys and files outside of atlases remain one sketch under their own name, without being split
  // into hues or looks.
  if (file.ending == "toy" || !file.IsInAtlas()) return {{file.Name(), source, drawing ? "picture" : "toy"}};
  std::vector<Sketch> all;
  // Icons leave out the views from behind that SplitLooks adds.
  for (auto& [name, text] : (drawing ? SplitHues : SplitLooks)(file.Name(), source))
    if (!icon || !name.ends_with("_back")) all.push_back({name, text, drawing ? "picture" : "scenery", icon});
  return all;
}

Picture Draw(const Sketch& sketch, float density) {
  return (sketch.look == "toy"       ? DrawSolid
          : sketch.look == "scenery" ? DrawScenery
                                     : DrawPicture)(sketch.name, sketch.source, density);
}

// Measures in screen units, before the density is applied, so the limit is the same for every
// density. Exactly 4096 is still allowed.
void CheckSize(engine::Vec2 size) {
  if (std::max(size.x, size.y) > 4096)
    throw std::runtime_error(
        Format("would be {0:0} x {1:0} units large on a screen 1080 wide: make it smaller, and "
               "export drawings in px and models in metres",
               size.x, size.y));
}

Picture DrawPicture(const std::string& name, const std::string& drawing, float density) {
  std::string svg = drawing;
  const Wishes wishes{std::string(RootOf(svg))};
  const float scale = wishes.scale, room = wishes.Room();
  const engine::Vec2 size{wishes.box[2], wishes.box[3]};
  CheckSize(size * scale);
  // Everything except pages is drawn at twice the size and halved at the end, so that what is added has smooth edges,
  // too.
  const int step = wishes.page ? 1 : 2;
  // Pixels for each unit of the drawing: a scale of 0.5 at density 2, drawn at twice the size,
  // gives 2. Lengths from the wishes are multiplied by this before they reach the canvas.
  const float pixels = scale * density * float(step);
  FillColors(svg);
  // Goes right behind the root's opening tag. The gradients already contain final colours, so they
  // needn't pass through FillColors.
  svg.insert(svg.find('>', svg.find("<svg")) + 1, Gradients(svg));
  Canvas canvas = Rasterize(std::move(svg), wishes.box, room, pixels);

  // Must come before the light, outline and shadow are added, so that the shape for touches
  // follows the drawing itself and not its shadow. The last argument turns canvas pixels back into
  // screen units.
  auto outlines = wishes.shape < 0 ? std::vector<std::vector<engine::Vec2>>()
                                   : OutlinesOf(canvas, wishes.shape * pixels, scale / pixels);
  // Is looked up even if no effect uses it, so the palette needs the default ink, too, for
  // drawings that don't name one.
  auto ink = Rgb(FindHue(wishes.ink).line);
  auto& light = wishes.light;
  if (light.size() >= 3) canvas.Light(light[0] * pixels, light[1], light[2], ink);
  if (wishes.outline > 0) canvas.Outline(wishes.outline * pixels, ink);
  auto& shadow = wishes.shadow;
  // The shadow comes last, when the canvas already has its outline. Its offsets are rounded to
  // whole pixels, the blur isn't.
  if (shadow[3] > 0)
    canvas.Shadow(int(std::lround(shadow[0] * pixels)), int(std::lround(shadow[1] * pixels)), shadow[2] * pixels,
                  shadow[3]);

  Picture picture = canvas.Finish(name, size * scale, room * scale, density, step, wishes.page);
  engine::Sprite& s = picture.sprite;
  s.outlines = std::move(outlines);
  // Left, top, right and bottom, converted from units of the drawing to screen units. With any
  // other count of numbers the sprite keeps its defaults.
  if (auto& slice = wishes.slice; slice.size() == 4)
    s.left = slice[0] * scale, s.top = slice[1] * scale, s.right = slice[2] * scale, s.bottom = slice[3] * scale;
  return picture;
}

Picture Shrink(Picture picture, engine::Vec2 place) {
  // The tighter direction decides, which keeps the proportions: 200 x 100 in a place of 50 x 50
  // gives 0.25, so 50 x 25. The sprite is copied unchanged; only the pixels get fewer.
  const float part = std::min(place.x / float(picture.width), place.y / float(picture.height));
  if (part >= 1) return picture;
  Picture small{picture.sprite, std::max(int(float(picture.width) * part + 0.5f), 1),
                std::max(int(float(picture.height) * part + 0.5f), 1)};
  // Uses the rounded sizes instead of `part`, so that the small pixels together cover the whole
  // picture without a rest.
  const double wide = double(picture.width) / small.width, high = double(picture.height) / small.height;
  // Each pixel is the mean of those that it covers, weighted by how much of each it covers.
  for (int y = 0; y < small.height; ++y)
    for (int x = 0; x < small.width; ++x) {
      std::array<double, 4> sum{};
      for (int row = int(y * high); row < std::min(int(std::ceil((y + 1) * high)), picture.height); ++row)
        for (int column = int(x * wide); column < std::min(int(std::ceil((x + 1) * wide)), picture.width); ++column) {
          // From 5 columns to 2, each new pixel is 2.5 wide: the first takes columns 0 and 1 fully
          // and half of column 2. The limits in the loops keep rounding errors from reaching past
          // the last row or column.
          const double covered = (std::min((y + 1) * high, row + 1.0) - std::max(y * high, double(row))) *
                                 (std::min((x + 1) * wide, column + 1.0) - std::max(x * wide, double(column)));
          const uint32_t pixel = picture.pixels[size_t(row * picture.width + column)];
          // Averaging the four bytes separately is right because the colours are premultiplied:
          // transparent pixels add no colour of their own.
          for (size_t i = 0; i < 4; ++i) sum[i] += covered * double(pixel >> (8 * i) & 255);
        }
      uint32_t mean = 0;
      for (size_t i = 0; i < 4; ++i) mean |= uint32_t(sum[i] / (wide * high) + 0.5) << (8 * i);
      small.pixels.push_back(mean);
    }
  return small;
}
