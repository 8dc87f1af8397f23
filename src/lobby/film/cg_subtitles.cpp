#include "lobby/film/cg_subtitles.h"

#include "assets/resources.h"
#include "engine/data/text.h"
#include "engine/motion/tween.h"
#include "engine/object/loop.h"

using namespace engine;

GAME_COMPONENT(CGSubtitleDisplayer);

namespace {

// Reads a time such as "00:00:01.500".
bool ParseSpan(std::string_view text, double& seconds) {
  const auto parts = Split(Trim(text), ':');
  int32_t hours = 0, minutes = 0;
  if (parts.size() != 3 || !ParseNumber(parts[0], hours) || !ParseNumber(parts[1], minutes) ||
      !ParseNumber(parts[2], seconds))
    return false;
  seconds += 60.0 * (minutes + 60.0 * hours);
  return true;
}

std::vector<std::string_view> Lines(std::string_view text) {
  std::vector<std::string_view> lines;
  while (true) {
    const size_t end = text.find_first_of("\r\n");
    lines.push_back(text.substr(0, end));
    if (end == text.npos) return lines;
    text.remove_prefix(end + (text.substr(end, 2) == "\r\n" ? 2 : 1));
  }
}

}  // namespace

std::vector<SubtitleBlock> CGSubtitleParser::Load(std::string_view srt) {
  std::vector<SubtitleBlock> blocks;
  enum ReadState { Index, Time, Text } state = Index;
  SubtitleBlock block;
  const auto lines = Lines(srt);
  for (size_t i = 0; i < lines.size(); ++i) {
    const std::string_view line = lines[i];
    if (state == Index) {
      if (ParseNumber(line, block.Index)) state = Time;
    } else if (state == Time) {
      const std::string both = Replace(Replace(line, ",", "."), "-->", "\n");
      const auto spans = Split(both, '\n', false);
      if (spans.size() == 2 && ParseSpan(spans[0], block.From) && ParseSpan(spans[1], block.To)) state = Text;
    } else {
      if (!block.Text.empty()) block.Text += "\r\n";
      block.Text += line;
      if (!line.empty() && i + 1 < lines.size()) continue;
      blocks.push_back(block);
      block.Text.clear();
      state = Index;
    }
  }
  return blocks;
}
const SubtitleBlock& CGSubtitleParser::Blank() {
  static const SubtitleBlock blank;
  return blank;
}
const SubtitleBlock* CGSubtitleParser::GetForTime(double seconds) {
  if (first_ < blocks_.size() && blocks_[first_].To <= seconds) ++first_;
  if (first_ >= blocks_.size()) return nullptr;
  return seconds < blocks_[first_].From ? &Blank() : &blocks_[first_];
}

Tween CGSubtitleDisplayer::Fade(Ref<Label> text, bool in) {
  return Change(text.get(), &Label::Alpha, &Label::SetAlpha, in ? 1.f : 0.f, FadeTime)
      .SetEase(in ? Ease::InSine : Ease::OutSine);
}
Task<> CGSubtitleDisplayer::Begin() {
  Ref<Label> now = node()->Find<Label>("Text1"), other = node()->Find<Label>("Text2");
  for (auto& text : {now, other}) {
    text->SetText("");
    text->SetAlpha(0);
    text->node()->SetActive(true);
  }
  co_await Seconds(2 * FadeTime);
  auto file = LoadResource<TextAsset>(*Subtitle);
  CGSubtitleParser subtitles(file ? file->Text() : "");
  const double start = Time().now;
  const SubtitleBlock* shown = nullptr;
  while (auto* block = subtitles.GetForTime(Time().now - start)) {
    if (std::exchange(shown, block) != block) {
      std::swap(now, other);
      block->Text.empty() ? now->SetText("") : now->SetKey("&key." + std::string(Trim(block->Text)));
      Fade(other, false);
      co_await Seconds(FadeTime / 3);
      co_await Fade(now, true);
    }
    co_await NextFrame();
  }
  Fade(now, false);
  co_await Fade(other, false);
  for (auto& text : {now, other}) text->node()->SetActive(false);
}
