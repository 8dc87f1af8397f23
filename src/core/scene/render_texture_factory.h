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

// What is shown until a picture has been loaded: a clear texture of 2 x 2.
namespace Texture2DFactory {
std::shared_ptr<engine::Texture> CreateTexture();
}

// Pictures for cameras to draw into. A few of each size are kept for the next one who needs it.
class RenderTextureFactory : public GlobalSystem<RenderTextureFactory>, public IInitable {
 public:
  using Target = std::shared_ptr<engine::RenderTarget>;
  void Release() override;
  Target Create(int32_t width, int32_t height, int32_t depth = 24);  // bits; 0: for flat things
  void Destroy(const Target& target);                                // given back; nothing when it isn't out
  void ClearUnUsed() { unused_.clear(); }
  void SetAntiAliasing(int32_t level);  // samples of each pixel, of all that there are and will be

 private:
  struct Size {
    int32_t width, height, depth;
    auto operator<=>(const Size&) const = default;
  };
  int32_t antiAliasing_ = 2;
  std::map<Size, std::vector<Target>> unused_;
  std::map<Target, Size> using_;
};
