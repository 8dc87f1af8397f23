#pragma once
#include <string>
#include <string_view>
#include <vector>
#include "engine/motion/tween.h"
#include "engine/scene/component.h"
#include "engine/ui/label.h"

struct SubtitleBlock {
  int32_t Index = 0;
  double From = 0, To = 0;  // seconds
  std::string Text;         // a key of the texts, so that one file serves all languages
  double Length() const { return To - From; }
};

// Subtitles in the SRT layout. They are used up as the film goes on: each film needs a parser of its own.
class CGSubtitleParser {
 public:
  explicit CGSubtitleParser(std::string_view srt) : blocks_(Load(srt)) {}
  static std::vector<SubtitleBlock> Load(std::string_view srt);
  static const SubtitleBlock& Blank();
  // The one to show: between two of them the blank one, and none after the last.
  const SubtitleBlock* GetForTime(double seconds);

 private:
  std::vector<SubtitleBlock> blocks_;
  size_t first_ = 0;  // that isn't over
};

// Shows a film's subtitles on two labels below its node, "Text1" and "Text2": one fades in while the other one goes.
//   <Node add="CGSubtitleDisplayer" Subtitle="CG/CGSubtitle"/>
class CGSubtitleDisplayer : public engine::Component {
 public:
  engine::Setting<std::string> Subtitle;
  engine::Setting<float> FadeTime{0.3f};
  engine::Task<> Begin();  // until the last one is over, or its node has gone

 private:
  engine::Tween Fade(engine::Ref<engine::Label> text, bool in);
};
