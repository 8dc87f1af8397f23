/*
 * Searches for the largest whole font size at which the text isn't higher than its node.
 * OnStarted() translates the text and sets the time limit; until then OnPhysics() fits again
 * whenever the text or the height has changed.
 */
#include "ui/reserved/bm_font_scale.h"

#include <algorithm>

#include "config/localization_manager.h"
#include "engine/data/text.h"
#include "engine/object/loop.h"

using namespace engine;

GAME_COMPONENT(BMFontScale);

namespace {
constexpr double kSeconds = 3;
}

void BMFontScale::OnStarted() {
  mText_ = node()->Get<Label>();
  if (!mText_) return;
  until_ = Time().now + kSeconds;
  // A label without a size of its own takes that of its font style. The result is also an upper
  // limit in ScaleBMFont().
  fontOriginSize_ = *mText_->letters > 0 ? *mText_->letters : FindTextStyle(*mText_->font).size;
  mText_->shrink = false;
  mText_->SetText(LocalizationManager::Instance().GetLocalizedString(std::string(Trim(*mText_->text))));
}
void BMFontScale::OnPhysics(float) {
  if (!mText_ || !node()->Rectangle() || Time().now >= until_) return;
  const float height = node()->Rectangle()->Size().y;
  if (mText_->Text() == fitted_ && height == fittedHeight_) return;
  fitted_ = mText_->Text();
  fittedHeight_ = height;
  ScaleBMFont();
}
void BMFontScale::ScaleBMFont() {
  if (!mText_ || !node()->Rectangle()) return;
  const int32_t least = std::max<int32_t>(min_size, 0);
  // With an original size of 32 and a max_size of 40 the limit is 32. It must not be below least,
  // because std::clamp requires ordered limits.
  const int32_t most = std::max(std::min<int32_t>(max_size, int32_t(fontOriginSize_)), least);
  const float height = node()->Rectangle()->Size().y;
  auto fits = [&](int32_t size) {
    mText_->SetSize(float(size));
    return mText_->PreferredSize().y <= height;
  };
  int32_t size = std::clamp(int32_t(*mText_->letters), least, most);
  if (fits(size)) {
    while (size < most && fits(size + 1)) ++size;
  } else {
    while (size > least && !fits(size - 1)) --size;
    // The loop stops one above the size that fits: from 30, if 27 is the first to fit, it ends at
    // 28 and this gives 27. If none fits, least remains.
    size = std::max(size - 1, least);
  }
  // fits() leaves the size it tried last in the label, which may be one too large.
  if (*mText_->letters != float(size)) mText_->SetSize(float(size));
}
