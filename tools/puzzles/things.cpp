// Makes levels of hidden objects: rows of things, some of them of the wanted kind. From the third level on, smaller
// things cover a corner of some of these.
#include <algorithm>
#include <cstdio>

#include "maker.h"

using namespace engine;

namespace {

constexpr int kLevels = 16;
// What the player looks for in each scene. The first level shows scene 2.
constexpr const char* kWanted[kLevels] = {"duck",  "pumpkin", "mushroom", "star",   "fish",    "teapot",
                                          "snail", "cupcake", "turtle",   "rocket", "penguin", "cherries",
                                          "robot", "octopus", "crown",    "ladybug"};
constexpr const char* kOthers[] = {
    "apple",  "avocado", "ball",     "balloon", "banana",  "bell",   "boat",       "book",      "boot",  "bottle",
    "burger", "cactus",  "camera",   "candle",  "car",     "carrot", "cat",        "cheese",    "clock", "corn",
    "cup",    "dice",    "donut",    "drum",    "egg",     "frog",   "gem",        "ghost",     "gift",  "guitar",
    "hat",    "house",   "icecream", "key",     "lamp",    "lemon",  "lollipop",   "magnet",    "mug",   "pear",
    "pig",    "plane",   "rabbit",   "shell",   "snowman", "sock",   "strawberry", "sunflower", "teddy", "tomato",
    "train",  "tree",    "umbrella", "whale",   "yarn"};

struct Thing {
  std::string toy;
  Vec2 at;
  float size;
  int turn;
  bool wanted = false;
};

// Keeps things inside the board, however they are turned.
constexpr Vec2 kHalf{500, 700};
float Room(float half, float size) { return half - size * 0.56f; }
void KeepInside(Thing& thing) {
  thing.at = {std::clamp(thing.at.x, -Room(kHalf.x, thing.size), Room(kHalf.x, thing.size)),
              std::clamp(thing.at.y, -Room(kHalf.y, thing.size), Room(kHalf.y, thing.size))};
}

// Returns how many pairs of wanted things are neighbours. The wanted things take the first of the places.
int Neighbours(const std::vector<int>& places, int wanted, int columns) {
  int near = 0;
  for (int a = 0; a < wanted; ++a)
    for (int b = 0; b < a; ++b) {
      const int one = places[size_t(a)], other = places[size_t(b)];
      near += std::abs(one % columns - other % columns) <= 1 && std::abs(one / columns - other / columns) <= 1;
    }
  return near;
}

std::string Write(const std::vector<Thing>& things, bool lesson) {
  std::string text = "<Node anchor=\"fill\">\n";
  bool named = !lesson;
  for (auto& thing : things)
    text += Format(
        "  <Use part=\"FindFriend/Piece/{0}\"{1} toy=\"{2}\" at=\"{3} {4}\" scale=\"{5:0.00}\" turn=\"{6}\"/>\n",
        thing.wanted ? "Target" : "Thing", thing.wanted && !std::exchange(named, true) ? " name=\"Pumpkin_Guide\"" : "",
        thing.toy, int(thing.at.x), int(thing.at.y), thing.size / 150, thing.turn);
  return text + "</Node>\n";
}

}  // namespace

void MakeThings(const std::string& content) {
  for (int scene = 1; scene <= kLevels; ++scene) {
    Random chance(uint64_t(scene) * 77);
    // The first two levels show scenes 2 and 1.
    const int level = scene == 1 ? 2 : scene == 2 ? 1 : scene;
    const float part = float(level - 1) / (kLevels - 1);
    const int columns = part < 0.3f ? 5 : 6, rows = part < 0.12f ? 5 : part < 0.6f ? 6 : 7;
    const int wanted = 5 + int(part * 7.5f), covers = int(part * 9);
    const Vec2 cell{980.f / float(columns), 1380.f / float(rows)};
    const float size = std::min(cell.x, cell.y) * (1.12f - 0.14f * part);
    std::vector<std::string> others(std::begin(kOthers), std::end(kOthers));
    chance.Shuffle(others);
    std::vector<int> places;
    for (int i = 0; i < columns * rows; ++i) places.push_back(i);
    // Spreads the wanted things over the whole board.
    std::vector<int> spread;
    for (int tries = 0; tries < 3000; ++tries) {
      chance.Shuffle(places);
      if (spread.empty() || Neighbours(places, wanted, columns) < Neighbours(spread, wanted, columns)) spread = places;
    }
    places = spread;
    std::vector<Thing> things, above;
    for (size_t i = 0; i < places.size(); ++i) {
      const Vec2 middle{(float(places[i] % columns) + 0.5f) * cell.x - 490,
                        (float(places[i] / columns) + 0.5f) * cell.y - 690};
      const auto off = [&](float reach) { return chance.Range(-reach, reach); };
      Thing thing{others[i % others.size()], middle + Vec2{off(cell.x * 0.1f), off(cell.y * 0.12f)},
                  size * chance.Range(0.92f, 1.06f), chance.Range(-24, 25)};
      thing.wanted = int(i) < wanted;
      if (thing.wanted) thing.toy = kWanted[scene - 1];
      KeepInside(thing);
      things.push_back(thing);
      // A small thing hides one of its corners, on a side where there is room.
      if (thing.wanted && int(i) < covers) {
        const float small = size * 0.72f;
        Vec2 off{(chance.Range(0, 2) ? 0.42f : -0.42f) * size, (chance.Range(0, 2) ? 0.4f : -0.4f) * size};
        if (std::abs(thing.at.x + off.x) > Room(kHalf.x, small)) off.x = -off.x;
        if (std::abs(thing.at.y + off.y) > Room(kHalf.y, small)) off.y = -off.y;
        above.push_back({others[(i + places.size()) % others.size()], thing.at + off, small, chance.Range(-24, 25)});
      }
    }
    chance.Shuffle(things);
    things.insert(things.end(), above.begin(), above.end());
    std::printf("things %d: %d to find among %d, %d partly covered\n", scene, wanted, int(things.size()),
                int(above.size()));
    ReplaceFile(Format("{0}/FindFriend/Level/Level_{1}.xml", content, scene), Write(things, scene == 2));
  }
}
