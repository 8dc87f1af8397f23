// Makes the figures that are drawn in one stroke.
#include <algorithm>
#include <cstdio>

#include "maker.h"

using namespace engine;
using namespace OneLine;

namespace {

constexpr int kBrush = 10;
constexpr size_t kLessons = 2;
constexpr float kClear = 50, kLeast = 25;  // units to other lines; degrees between two lines at a point
constexpr float kHands = 0.99f;            // share of correct drawings by an unsteady hand that must win

// luck is the share of random games that win, so a larger value means an easier figure. InWaves
// sorts by the field of this name.
struct Made {
  Figure figure;
  float luck = 0;
};
// A toy before it has a solution. Lines name their points by index, and no point has a list of its
// lines yet.
struct Draft {
  std::vector<Pixel> points;
  std::vector<EdgeConfig> edges;
};

// Returns true if lines meet only at points, and there at angles that a finger can tell apart.
bool IsClear(const Figure& figure) {
  // Each pair is taken in both orders, because shared looks at a pixel of one alone. Two pixels
  // may therefore come close only if both lie near a shared point.
  for (size_t i = 0; i < figure.edges.size(); ++i)
    for (size_t k = 0; k < figure.edges.size(); ++k) {
      if (i == k) continue;
      auto& one = figure.edges[i];
      auto& other = figure.edges[k];
      for (int32_t end : {one.a, one.b}) {
        if (end != other.a && end != other.b) continue;
        // The direction in which a line leaves the point, taken 11 pixels along it, so that a bent
        // line counts as it runs there and not as the straight way to its far end.
        const auto away = [&](const OneLine::Edge& edge) {
          return Normalized(Vec3((edge.GetPixelAtIndex(end, 11) - figure.Point(end).Position).Vec()));
        };
        if (Dot(away(one), away(other)) > std::cos(kLeast / kDegrees)) return false;
      }
      // Lines that share a point must come close there, so pixels within 130 of it are exempt from
      // the clearance. The angle test above covers that stretch.
      const auto shared = [&](Pixel at) {
        for (int32_t end : {one.a, one.b})
          if ((end == other.a || end == other.b) && (figure.Point(end).Position - at).sqrMagnitude() < 130 * 130)
            return true;
        return false;
      };
      // Every ninth pixel stands for the line, which keeps this product of two paths small.
      for (size_t p = 0; p < one.path.size(); p += 9) {
        if (shared(one.path[p])) continue;
        for (size_t q = 0; q < other.path.size(); q += 9)
          if (float((one.path[p] - other.path[q]).sqrMagnitude()) < kClear * kClear) return false;
      }
    }
  // A line must also keep 60 away from points that aren't its ends, or it would seem to pass
  // through them.
  for (auto& edge : figure.edges)
    for (size_t i = 0; i < figure.m_PointConfigs.size(); ++i)
      if (int32_t(i) != edge.a && int32_t(i) != edge.b)
        for (size_t p = 0; p < edge.path.size(); p += 9)
          if ((edge.path[p] - figure.Point(int32_t(i)).Position).sqrMagnitude() < 60 * 60) return false;
  return true;
}

// Returns the figure with this solution, which begins at point 0 and is stored as the order of each point's lines.
Figure Tell(Draft draft, int32_t start, const std::vector<int32_t>& order) {
  // The start trades places with point 0, and the ends of the lines are renamed to match: with
  // start 3, an end 3 becomes 0, an end 0 becomes 3 and others stay. The draft is a copy, so the
  // caller's numbers don't change.
  std::swap(draft.points[0], draft.points[size_t(start)]);
  for (auto& edge : draft.edges)
    for (int32_t* end : {&edge.A, &edge.B}) *end = *end == start ? 0 : *end == 0 ? start : *end;
  Figure figure;
  figure.m_BrushSize = kBrush;
  figure.m_EdgeConfigs = draft.edges;
  for (Pixel at : draft.points) figure.m_PointConfigs.push_back({at, {}});
  // Notes each line at the point it leaves and at the point it reaches, so a point's list holds
  // the line in and then the line out, visit by visit. For house, drawn from point 0 in the order
  // 0 1 2 3 4, point 1 gets 0, 1 and point 0 gets 0, 4. WayOf in player.cpp reads the solution
  // back from this order.
  int32_t at = 0;
  for (int32_t edge : order) {
    auto& line = draft.edges[size_t(edge)];
    figure.m_PointConfigs[size_t(at)].Edges.push_back(edge);
    at = line.A == at ? line.B : line.A;
    figure.m_PointConfigs[size_t(at)].Edges.push_back(edge);
  }
  // Build returns a text when it fails. The emptied edges tell FindSolution, which then gives up
  // on the toy.
  if (auto fault = figure.Build(); !fault.empty()) figure.edges.clear();
  return figure;
}
// Finds the first of 600 solutions that wins at any speed of the finger, and with an unsteady hand.
bool FindSolution(const Draft& draft, Random& chance, Figure& found) {
  // A stroke that uses every line once has to begin and end at the points with an odd number of
  // lines. More than two such points rule it out, and two of them fix where it may start.
  std::vector<int> ends(draft.points.size());
  for (auto& edge : draft.edges) ++ends[size_t(edge.A)], ++ends[size_t(edge.B)];
  std::vector<int32_t> starts;
  for (size_t i = 0; i < ends.size(); ++i)
    if (ends[i] % 2) starts.push_back(int32_t(i));
  if (starts.size() > 2) return false;
  // Without odd points the stroke is closed and could begin anywhere. Points with just two lines
  // are preferred, and point 0 serves if there are none.
  if (starts.empty())
    for (size_t i = 0; i < ends.size(); ++i)
      if (ends[i] == 2) starts.push_back(int32_t(i));
  if (starts.empty()) starts.push_back(0);
  // SolveStroke walks at random and may get stuck, so tries and solved strokes have separate
  // limits.
  for (int tries = 0, solved = 0; tries < 40000 && solved < 600; ++tries) {
    const int32_t start = starts[size_t(chance.Range(0, int32_t(starts.size())))];
    const auto order = SolveStroke(draft.edges, start, chance);
    if (order.empty()) continue;
    ++solved;
    found = Tell(draft, start, order);
    // The order of the lines doesn't change their shape, so clearness is tested on the first
    // solution only, and failing it ends the search.
    if (found.edges.empty() || (solved == 1 && !IsClear(found))) return false;
    // The trace comes first because it needs no chance, and the 100 games are played only if it
    // passes. At a share of 0.99, one lost game is still accepted.
    if (TraceAtAllSpeeds(found) && HandsOnFigure(found, chance, 100) >= kHands) return true;
  }
  return false;
}

// Toys to draw in one stroke: points on the sheet, and the lines between them. A line may bend to the left (+) or right
// (~), in hundredths of its length. The first two toys are lessons, in which nothing can go wrong.
struct Drawing {
  // Points are numbered from 0 in the order given, and lines refer to them by that number. y grows
  // upwards, so point 0 of cheese is its top.
  const char *toy, *points, *lines;
};
// Two lines may join the same points if they bend apart, as 0-1+32 and 0-1~32 do in fish. The
// order of the toys matters, since it decides which become lessons.
constexpr Drawing kDrawings[] = {
    {"cheese", "450,850 120,220 780,220", "0-1 1-2 2-0"},
    {"house", "450,900 200,560 700,560 200,120 700,120", "0-1 1-3 3-4 4-2 2-0"},
    {"fish", "130,500 590,500 800,720 800,280", "0-1+32 0-1~32 1-2 2-3+12 3-1"},
    {"heart", "450,640 450,150 140,680 760,680", "0-2~38 2-1~14 1-3~14 3-0~38 0-1"},
    {"icecream", "250,500 650,500 450,90 340,740 560,740", "0-3+22 3-4+45 4-1+22 0-1 0-2 2-1"},
    {"umbrella", "90,500 810,500 450,880 450,500 450,190 290,190", "0-2+20 2-1+20 0-3+20 3-1+20 2-3 3-4 4-5~50"},
    {"boat", "110,330 790,330 250,130 650,130 450,330 450,880 740,500 190,500",
     "0-4 4-1 1-3 3-2 2-0 4-5 5-6 6-4 5-7 7-4"},
    {"crown", "150,180 750,180 140,340 760,340 90,760 290,520 450,860 610,520 810,760",
     "0-1 0-2 1-3 2-3 2-4 4-5 5-6 6-7 7-8 8-3"},
    {"tree", "450,920 290,660 610,660 450,660 210,390 690,390 450,390 130,120 770,120",
     "0-1 0-2 1-3 3-2 3-4 3-5 4-6 6-5 6-7 6-8 7-8"},
    {"gift", "150,120 750,120 750,540 150,540 450,540 450,120 300,870 130,740 600,870 770,740",
     "0-5 5-1 1-2 2-4 4-3 3-0 4-5 4-6 6-7 7-4 4-8 8-9 9-4"},
    {"candy", "290,500 610,500 100,690 100,310 800,690 800,310", "0-1+42 0-1~42 0-2 2-3~10 3-0 1-4 4-5+10 5-1"},
    {"gem", "270,780 630,780 90,560 810,560 450,560 450,130", "2-0 0-4 4-1 1-3 2-4 4-3 2-5 5-3"},
    {"star", "450,870 89,607 227,183 673,183 811,607 365,607 312,445 450,345 588,445 535,607",
     "0-5 5-6 6-2 0-9 9-8 8-3 1-5 5-9 9-4 1-6 6-7 7-3 2-7 7-8 8-4"},
    {"car", "90,300 200,300 340,300 560,300 700,300 810,300 810,500 630,500 540,720 290,720 170,500",
     "0-1 1-2~50 2-3 3-4~50 4-5 5-6+10 6-7 7-8 8-9 9-10 10-0+10 7-10"},
    {"cat", "170,560 190,880 360,730 540,730 710,880 730,560 450,130 450,430",
     "0-1 1-2 2-3 3-4 4-5 5-6+22 6-0+22 0-2 3-5 2-7 7-3"},
    {"mug", "160,180 580,180 600,740 140,740 600,580 590,330", "0-1 1-5 5-4 4-2 2-3 3-0 4-5+60"},
    {"bell", "450,880 220,320 680,320 130,200 770,200 360,200 540,200", "0-1~16 0-2+16 1-3 2-4 3-5 5-6 6-4 5-6~50"},
    {"lamp", "330,880 570,880 140,480 760,480 450,480 450,250 280,110 620,110", "0-1 0-2 1-3 2-4 4-3 4-5 5-6 5-7 6-7"},
    {"egg", "450,890 110,430 790,430 450,110 280,540 450,360 620,540", "1-0+24 0-2+24 1-3~28 3-2~28 1-4 4-5 5-6 6-2"},
    {"cherries", "500,880 280,430 280,150 640,400 640,120 760,800",
     "0-1~12 0-3~4 1-2+55 1-2~55 3-4+55 3-4~55 0-5+20 0-5~20"},
    {"pumpkin", "450,740 110,450 790,450 450,150 540,880", "0-1~25 1-3~25 0-2+25 2-3+25 0-3+18 0-3~18 0-4+20"},
    {"whale", "100,430 340,660 600,430 790,670 830,400 190,900 490,900", "0-1+26 1-2+26 0-2~32 2-3 3-4 4-2 1-5 1-6"},
    {"boot", "270,880 560,880 560,720 270,720 560,450 790,300 790,140 270,140",
     "0-1 1-2 2-3 3-0 2-4 4-5+22 5-6 6-7 7-3"},
    {"lollipop", "450,900 450,460 450,680 450,90", "0-1+55 0-1~55 0-2+14 2-1~14 1-3"},
    {"cupcake", "200,440 700,440 600,130 300,130 300,640 600,640 450,780 450,930",
     "0-4+36 4-6+14 6-5+14 5-1+36 0-1 0-3 3-2 2-1 6-7+50 6-7~50"},
    {"book", "450,700 450,250 100,760 100,310 800,760 800,310", "0-1 0-2~12 2-3 3-1+12 0-4+12 4-5 5-1~12"},
    {"apple", "450,640 130,480 770,480 450,130 470,800 680,880", "0-1~40 1-3~24 0-2+40 2-3+24 0-4 4-5+30 4-5~30"},
    {"ghost", "190,440 710,440 450,880 250,150 350,320 450,150 550,320 650,150",
     "0-2+34 2-1+34 0-3 3-4 4-5 5-6 6-7 7-1 4-6+20"},
    {"train",
     "70,240 180,240 330,240 560,240 710,240 830,240 830,500 750,500 620,500 750,700 620,700 480,500 480,800 70,800 "
     "70,500",
     "0-1 1-2~50 2-3 3-4~50 4-5 5-6 6-7 7-9 9-10 10-8 8-11 11-12 12-13 13-14 14-0 14-11"},
    {"hat", "140,140 760,140 230,360 670,360 450,720 450,900", "0-2 2-4 4-3 3-1 0-1~10 2-3~10 4-5+60 4-5~60"},
    {"teapot", "300,620 600,620 320,180 580,180 800,720", "0-1 0-1+50 0-2~16 0-2~50 2-3 1-3+16 1-4~10 4-3+30"},
    {"drum", "130,660 770,660 130,300 770,300 450,210", "0-1+12 0-1~12 0-2 1-3 2-4~8 4-3~8 0-4 4-1"},
    {"strawberry", "150,620 750,620 450,120 290,790 450,620 610,790", "0-2~20 1-2+20 0-3 3-4 4-5 5-1 0-4 4-1"},
    {"turtle", "130,400 620,400 370,400 380,700 240,220 510,220 810,480",
     "0-3+24 3-1+24 0-2 2-1 0-4 4-2 2-5 5-1 1-6+18 1-6~18"},
    {"snowman", "450,90 450,470 450,720 320,720 580,720 370,900 530,900",
     "0-1+48 0-1~48 1-2+48 1-2~48 2-3 3-5 5-6 6-4 4-2"},
    {"balloon", "450,920 450,420 350,300 550,300", "0-1+48 0-1~48 1-2 2-3 3-1 0-1"},
};

Draft Read(const Drawing& drawing) {
  Draft draft;
  const auto number = [](std::string_view text) {
    int32_t value = 0;
    ParseNumber(text, value);
    return value;
  };
  for (auto point : Split(drawing.points, ' ')) {
    const size_t comma = point.find(',');
    draft.points.push_back({number(point.substr(0, comma)), number(point.substr(comma + 1))});
  }
  for (auto line : Split(drawing.lines, ' ')) {
    // Without a bend, find_first_of returns npos, which min turns into the length of the text, so
    // the second number runs to the end. For 0-1~32, to is 1 and bend is 3, which gives the ends 0
    // and 1 and a bend of -0.32.
    const size_t to = line.find('-'), bend = std::min(line.find_first_of("+~"), line.size());
    const float bent = bend < line.size() ? float(number(line.substr(bend + 1))) / 100 : 0;
    draft.edges.push_back({number(line.substr(0, to)),
                           number(line.substr(to + 1, bend - to - 1)),
                           bend < line.size() && line[bend] == '~' ? -bent : bent,
                           {}});
  }
  return draft;
}
// Centres the figure on the sheet, and makes it as large as possible.
void FillUp(Draft& draft) {
  // The box is measured along the paths, not just from the points, since a bent line can reach
  // beyond its ends.
  Pixel low = draft.points[0], high = low;
  for (auto& edge : draft.edges)
    for (Pixel p : PathBetween(draft.points[size_t(edge.A)], draft.points[size_t(edge.B)], edge.Bend)) {
      low = {std::min(low.x, p.x), std::min(low.y, p.y)};
      high = {std::max(high.x, p.x), std::max(high.y, p.y)};
    }
  const Pixel size = high - low;
  // One scale for both directions keeps the shape, and bends stay as they are because they are
  // shares of a line's length. The box of cheese is 660 by 630, so its scale is the smaller of
  // 1.18 and 1.37.
  const float scale = std::min(780.f / float(size.x), 860.f / float(size.y));
  // Doubled coordinates avoid halving an odd whole number. The middle of the box goes to 450,500,
  // so the figure lies within 60 to 840 across and 70 to 930 up. The top of cheese moves from
  // 450,850 to 450,872.
  for (Pixel& p : draft.points)
    p = {450 + int32_t(std::lround(float(2 * p.x - low.x - high.x) / 2 * scale)),
         500 + int32_t(std::lround(float(2 * p.y - low.y - high.y) / 2 * scale))};
}

// Points and lines keep their order in the file, because Edges, A and B refer to them by index and
// the solution begins at the first point.
std::string Write(const Figure& figure) {
  std::string points, edges;
  for (auto& p : figure.m_PointConfigs) {
    std::vector<std::string> own;
    for (int32_t edge : p.Edges) own.push_back(std::to_string(edge));
    points += Format("{0}{\"Position\":{\"x\":{1},\"y\":{2}},\"Edges\":[{3}]}", points.empty() ? "" : ",\n",
                     p.Position.x, p.Position.y, Join(own, ","));
  }
  // A straight line leaves out its bend. Two decimals lose nothing, as the table gives bends in
  // whole hundredths.
  for (auto& e : figure.m_EdgeConfigs)
    edges += Format("{0}{\"A\":{1},\"B\":{2}{3}}", edges.empty() ? "" : ",\n", e.A, e.B,
                    e.Bend == 0 ? std::string() : Format(",\"Bend\":{0:0.00}", e.Bend));
  return Format("{\"Toy\":\"{3}\",\"m_BrushSize\":{0},\n\"m_PointConfigs\":[\n{1}],\n\"m_EdgeConfigs\":[\n{2}]}\n",
                figure.m_BrushSize, points, edges, figure.Toy);
}
std::string Picture(const Figure& figure) {
  std::string d;
  // Takes every 24th pixel and shortens the last step, so that the line still ends on its last
  // pixel: a path of 100 pixels gives 0, 24, 48, 72, 96 and 99. On the last pixel the step is 24
  // again, because a step of 0 would never leave the loop.
  for (auto& edge : figure.edges)
    for (size_t i = 0; i < edge.path.size();
         i += i + 24 < edge.path.size() || i + 1 == edge.path.size() ? 24 : edge.path.size() - 1 - i) {
      // Maps the sheet of 900 × 1000 to 28..172 across and 176..24 down the card. y is turned over
      // because SVG counts it downwards.
      const Pixel at = edge.path[i];
      d += Format("{0}{1} {2}", i ? "L" : "M", 28 + at.x * 144 / 900, 176 - at.y * 152 / 1000);
    }
  return Card("blue",
              Format("<path d=\"{0}\" fill=\"none\" stroke=\"#fff\" stroke-width=\"9\" stroke-linecap=\"round\" "
                     "stroke-linejoin=\"round\"/>\n",
                     d));
}

}  // namespace

void MakeFigures(const std::string& content) {
  // The fixed seed makes a run repeatable. All toys draw from this one generator in turn, so
  // changing a toy can also change the solutions found for those after it.
  Random chance(2027);
  std::vector<Made> lessons, made;
  for (auto& drawing : kDrawings) {
    Draft draft = Read(drawing);
    FillUp(draft);
    Made one;
    if (!FindSolution(draft, chance, one.figure)) {
      std::printf("%s: can't be drawn in one stroke\n", drawing.toy);
      continue;
    }
    one.figure.Toy = drawing.toy;
    // The first two toys that are solved become lessons whatever their luck. The rest wait to be
    // sorted.
    one.luck = LuckOfFigure(one.figure, chance);
    (lessons.size() < kLessons ? lessons : made).push_back(std::move(one));
  }
  // The lessons stay out of the sorting and so remain in front. With two of them, the first swap
  // in InWaves puts a figure at 7 that is no easier than figure 8.
  InWaves(made);
  std::ranges::move(made, std::back_inserter(lessons));
  for (size_t i = 0; i < lessons.size(); ++i) {
    auto& [figure, luck] = lessons[i];
    std::printf("figure %d: %s, %d lines, luck %.2f\n", int(i + 1), figure.Toy.c_str(), int(figure.edges.size()), luck);
    // Numbers are given only here, after sorting, so a toy that was left out makes no gap. Config
    // and picture of a figure share the number.
    ReplaceFile(Format("{0}/OneLine/Config/{1}.json", content, i + 1), Write(figure));
    ReplaceFile(Format("{0}/SpriteAtlas/OneLine/oneline_{1}.svg", content, i + 1), Picture(figure));
  }
}
