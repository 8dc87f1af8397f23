/*
 * Lends out render targets and keeps returned ones for reuse, sorted by width, height and depth. A
 * target stays in using_ from Create until Destroy, which moves it to unused_ or lets go of it.
 */
#include "core/reserved/render_texture_factory.h"

#include "core/composition.h"
#include "engine/draw/render_target.h"

GAME_SYSTEM(RenderTextureFactory);

constexpr size_t kMaxCountAKey = 2;

RenderTextureFactory::Target RenderTextureFactory::Create(int32_t width, int32_t height, int32_t depth) {
  if (width <= 0 || height <= 0) return nullptr;
  const Size size{width, height, depth};
  // Depths of 16 and 24 rest apart, although making a target only asks whether the depth is above
  // 0.
  auto& resting = unused_[size];
  Target target;
  if (resting.empty()) {
    target = engine::RenderTarget::Make(width, height, depth > 0, antiAliasing_);
  } else {
    target = std::move(resting.back());
    resting.pop_back();
  }
  using_.emplace(target, size);
  return target;
}
void RenderTextureFactory::Destroy(const Target& target) {
  auto known = using_.find(target);
  if (known == using_.end()) return;
  auto& resting = unused_[known->second];
  // The entry has to be copied before the erase below destroys it.
  if (resting.size() < kMaxCountAKey) resting.push_back(known->first);
  using_.erase(known);
}
void RenderTextureFactory::SetAntiAliasing(int32_t level) {
  antiAliasing_ = level;
  for (auto& [target, size] : using_) target->SetSamples(level);
  // Resting targets change too, so that a reused one has the current level.
  for (auto& [size, resting] : unused_)
    for (auto& target : resting) target->SetSamples(level);
}
void RenderTextureFactory::Release() {
  using_.clear();
  unused_.clear();
}

std::shared_ptr<engine::Texture> Texture2DFactory::CreateTexture() { return engine::Texture::Make(2, 2); }
