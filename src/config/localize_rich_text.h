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
  virtual void Localize() = 0;  // once; what shows the text follows the player's language itself
};

// The text of the label on the same node: from a key, or as code sets it. Fonts go by language on their own.
class LocalizeRichText : public AbstractLocalize {
 public:
  void SetText(std::string_view text);  // shown as it is
  std::string GetText() const;
  engine::Ref<engine::Label> TmpText() const;

  engine::Ref<engine::Label> GetTmpText() const { return TmpText(); }
  void SetFont(std::string_view code);  // for a text in another language than the game's

  void SetColor(engine::Color color);
  void SetEffectColor(engine::Color) {}
  engine::Color GetColor() const;  // white without a label
  void HideAlpha() { SetAlpha(0); }
  void ShowAlpha() { SetAlpha(1); }
  // From hidden to the end, or from shown to an end of 0, in thirty steps a second, one each frame.
  void DoFade(float end, float seconds, engine::Callback<void()> done = nullptr);

  void OnDisabled() override { ++fades_; }

 protected:
  void Localize() override;

 private:
  void SetAlpha(float alpha);
  engine::Task<> Fade(float end, int steps, engine::Callback<void()> done);
  int fades_ = 0;  // a newer fade ends the one before it
};
