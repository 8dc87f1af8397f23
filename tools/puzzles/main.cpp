/*
 * Runs the level maker named on the command line, or all four in turn if none is named, and builds
 * the card that their pictures share.
 */
#include <cstdio>

#include "maker.h"

std::string Card(const std::string& hue, const std::string& inside) {
  // The card refers to its gradient by id, such as blue-soft, and doesn't define it.
  return engine::Format(
      "<svg xmlns=\"http://www.w3.org/2000/svg\" viewBox=\"0 0 200 200\" data-outline=\"{0} 4\">\n"
      "<rect x=\"4\" y=\"4\" width=\"192\" height=\"192\" rx=\"34\" fill=\"url(#{0}-soft)\"/>\n{1}</svg>\n",
      hue, inside);
}

int main(int count, char** words) {
  if (count < 2) return std::printf("Usage: puzzle_levels CONTENT [onestroke|pipes|dots|things]\n"), 1;
  const std::string only = count > 2 ? words[2] : "";
  struct {
    const char* name;
    void (*make)(const std::string& content);
  } games[] = {{"onestroke", &MakeFigures}, {"pipes", &MakePipes}, {"dots", &MakeDots}, {"things", &MakeThings}};
  for (auto& game : games)
    if (only.empty() || only == game.name) game.make(words[1]);
}
