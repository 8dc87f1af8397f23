#pragma once
#include <map>
#include <memory>
#include <set>
#include <vector>
#include "core/sub_system.h"

namespace engine {
class RenderTarget;
class Texture;
}  // namespace engine

// A transparent placeholder texture of 2 x 2 pixels, shown until a picture has been loaded.
namespace Texture2DFactory {
std::shared_ptr<engine::Texture> CreateTexture();
}

// Creates render targets for cameras and reuses them. A few unused ones of each size are kept.
class RenderTextureFactory : public GlobalSystem<RenderTextureFactory>, public IInitable {
 public:
  using Target = std::shared_ptr<engine::RenderTarget>;
  void Release() override;
  Target Create(int32_t width, int32_t height, int32_t depth = 24);  // depth buffer in bits; 0: none
  void Destroy(const Target& target);                                // returns it for reuse; ignored if it isn't in use
  void ClearUnUsed() { unused_.clear(); }
  void SetAntiAliasing(int32_t level);  // samples per pixel, for all existing and future targets

 private:
  struct Size {
    int32_t width, height, depth;
    auto operator<=>(const Size&) const = default;
  };
  int32_t antiAliasing_ = 2;
  std::map<Size, std::vector<Target>> unused_;
  std::map<Target, Size> using_;
};
