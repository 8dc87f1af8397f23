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
  std::string Text;         // a text key, so that one file serves all languages
  double Length() const { return To - From; }
};

// Subtitles in SRT format. GetForTime only moves forward, so create a new parser each time a film is shown.
class CGSubtitleParser {
 public:
  explicit CGSubtitleParser(std::string_view srt) : blocks_(Load(srt)) {}
  static std::vector<SubtitleBlock> Load(std::string_view srt);
  static const SubtitleBlock& Blank();
  // Returns the subtitle to show: Blank() between two subtitles, null after the last one.
  const SubtitleBlock* GetForTime(double seconds);

 private:
  std::vector<SubtitleBlock> blocks_;
  size_t first_ = 0;  // index of the first subtitle that is not over yet
};

// Shows a film's subtitles on two labels below its node, "Text1" and "Text2". One fades in while the other fades out.
//   <Node add="CGSubtitleDisplayer" Subtitle="CG/CGSubtitle"/>
class CGSubtitleDisplayer : public engine::Component {
 public:
  engine::Setting<std::string> Subtitle;
  engine::Setting<float> FadeTime{0.3f};
  engine::Task<> Begin();  // ends after the last subtitle, or when the node is destroyed

 private:
  engine::Tween Fade(engine::Ref<engine::Label> text, bool in);
};
