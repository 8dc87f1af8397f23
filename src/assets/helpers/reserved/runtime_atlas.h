#pragma once
#include <map>
#include <memory>
#include <vector>
#include "core/manager.h"
#include "engine/draw/sprite_renderer.h"

namespace engine {
class RenderTarget;
}

// Copies the pictures of sprites in a scene onto a few large textures, so that many of them are drawn in one go.
class RuntimeAtlas {
 public:
  struct RuntimeTextureSetting {  // what this device can take
    int32_t maxSize = 2048;
    int32_t textureCount = 1;
    void HalfSelf();
  };
  // The total is in pixels, the largest side, too.
  RuntimeAtlas(bool usePointFilter, int32_t totalSize, int32_t maxSize, int32_t maxCount);
  const RuntimeTextureSetting& TextureSetting() const { return setting_; }

  // False: its picture is known, and it gets that with the next batch. True: it is new, and goes to AddToAtlas.
  bool AddTest(engine::Ref<engine::SpriteRenderer> render);
  void AddToAtlas(engine::Ref<engine::SpriteRenderer> render, bool needPhysicsShape);
  void GenerateLast();                                   // makes a texture of what has gathered
  void ClearTemp();                                      // forgets which pictures it knows
  void ReleaseRuntimeTexture() { TextureList.clear(); }  // what still shows keeps its own

  std::vector<std::shared_ptr<engine::RenderTarget>> TextureList;

 private:
  using Picture = std::shared_ptr<const engine::Sprite>;
  struct Known {
    bool shape = false;  // keeps its outline
    Picture copy;        // none until its batch is made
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

// One pair of them for each world, or for all: small pictures that must stay sharp go apart.
class RuntimeAtlasManager : public Manager<RuntimeAtlasManager> {
 public:
  static constexpr int32_t ONE_SINGLE_ATLAS_ID = 9;
  void Replace(bool useOneAtlas, int32_t worldId, engine::Ref<engine::Node> obj, bool needPhysicsShape);
  void GenerateLast(bool useOneAtlas, int32_t worldId);  // after the last Replace
  void ClearTemp(bool useOneAtlas, int32_t worldId);
  void ReleaseRuntimeTexture();
  void CloseTexturesReadWrite(engine::Ref<engine::Node>) {}  // no texture of ours keeps a second copy

 private:
  struct Pair {
    RuntimeAtlas pointFilter, bilinear;
  };
  Pair* Find(bool useOneAtlas, int32_t worldId);
  std::map<int32_t, Pair> atlases_;
};

namespace DeviceCheck {
bool GraphicMemeryLeak();  // a model that runs out of graphics memory
}
