#pragma once
#include <map>
#include <memory>
#include <vector>
#include "core/manager.h"
#include "engine/draw/sprite_renderer.h"

namespace engine {
class RenderTarget;
}

// Copies the pictures of a scene's sprites onto a few large textures, so that many sprites are drawn with one call.
class RuntimeAtlas {
 public:
  struct RuntimeTextureSetting {  // the limits of this device
    int32_t maxSize = 2048;
    int32_t textureCount = 1;
    void HalfSelf();
  };
  // totalSize is an area in pixels, maxSize the longest side of a texture.
  RuntimeAtlas(bool usePointFilter, int32_t totalSize, int32_t maxSize, int32_t maxCount);
  const RuntimeTextureSetting& TextureSetting() const { return setting_; }

  // Returns true if the picture is new; then call AddToAtlas. Otherwise the renderer gets the copy with the next batch.
  bool AddTest(engine::Ref<engine::SpriteRenderer> render);
  void AddToAtlas(engine::Ref<engine::SpriteRenderer> render, bool needPhysicsShape);
  void GenerateLast();                                   // makes a texture from the pictures added so far
  void ClearTemp();                                      // forgets all pictures that it knows
  void ReleaseRuntimeTexture() { TextureList.clear(); }  // sprites in use keep their textures

  std::vector<std::shared_ptr<engine::RenderTarget>> TextureList;

 private:
  using Picture = std::shared_ptr<const engine::Sprite>;
  struct Known {
    bool shape = false;  // the copy needs the sprite's outline
    Picture copy;        // null until its batch is made
  };
  void Draw(const std::vector<Picture>& pictures);
  bool usePointFilter_;
  int32_t totalSize_;
  RuntimeTextureSetting setting_;
  std::map<Picture, Known> known_;
  std::vector<engine::Ref<engine::SpriteRenderer>> pending_;
  int64_t pendingSize_ = 0;  // pixels
  int32_t textureIndex_ = 0;
};

// Manages a pair of atlases for each world, or one pair for all. One atlas of a pair is for small pictures that must
// stay sharp.
class RuntimeAtlasManager : public Manager<RuntimeAtlasManager> {
 public:
  static constexpr int32_t ONE_SINGLE_ATLAS_ID = 9;
  void Replace(bool useOneAtlas, int32_t worldId, engine::Ref<engine::Node> obj, bool needPhysicsShape);
  void GenerateLast(bool useOneAtlas, int32_t worldId);  // after the last Replace
  void ClearTemp(bool useOneAtlas, int32_t worldId);
  void ReleaseRuntimeTexture();
  void CloseTexturesReadWrite(engine::Ref<engine::Node>) {}  // not needed: textures have no second copy in memory

 private:
  struct Pair {
    RuntimeAtlas pointFilter, bilinear;
  };
  Pair* Find(bool useOneAtlas, int32_t worldId);
  std::map<int32_t, Pair> atlases_;
};

namespace DeviceCheck {
bool GraphicMemeryLeak();  // true for device models that run out of graphics memory
}
