#pragma once
#include <string>
#include <string_view>
#include "engine/object/callback.h"
#include "engine/object/task.h"
#include "engine/scene/component.h"
#include "engine/scene/math.h"

namespace engine {
class Label;
}

// Shows the text of a key.
class AbstractLocalize : public engine::Component {
 public:
  engine::Setting<std::string> Term;  // a key, with or without "&key."; empty: code sets the text

  void SetTerm(std::string_view key);
  const std::string& GetTerm() const { return *Term; }
  void OnStarted() override { Localize(); }

 protected:
  virtual void Localize() = 0;  // needs no repetition when the language changes: the label follows by itself
};

// Sets the text of the label on the same node, from a key or from code. The label chooses the font for the language by
// itself.
class LocalizeRichText : public AbstractLocalize {
 public:
  void SetText(std::string_view text);  // shown as it is, not looked up
  std::string GetText() const;
  engine::Ref<engine::Label> TmpText() const;

  engine::Ref<engine::Label> GetTmpText() const { return TmpText(); }
  void SetFont(std::string_view code);  // for a text in another language than the game's

  void SetColor(engine::Color color);
  void SetEffectColor(engine::Color) {}
  engine::Color GetColor() const;  // white if there is no label
  void HideAlpha() { SetAlpha(0); }
  void ShowAlpha() { SetAlpha(1); }
  // Fades a hidden label in, to the alpha `end`, or a fully visible one out if `end` is 0. Takes 30 steps per second of
  // duration, one in each frame.
  void DoFade(float end, float seconds, engine::Callback<void()> done = nullptr);

  void OnDisabled() override { ++fades_; }

 protected:
  void Localize() override;

 private:
  void SetAlpha(float alpha);
  engine::Task<> Fade(float end, int steps, engine::Callback<void()> done);
  int fades_ = 0;  // number of the latest fade, which ends all earlier ones
};
