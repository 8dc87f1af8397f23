#pragma once
#include "engine/draw/flat_shaders.h"
#include "engine/draw/painter.h"

namespace engine {

class SpriteMask;

// Gathers triangles until something changes that one draw call cannot hold. Several pictures and the sheets of letters
// take turns within a call, so that labels over images cost nothing extra.
class Batch : public Painter {
 public:
  Batch();
  ~Batch() override;
  void Begin(const Mat4& view_projection, Vec3 forward, Vec2 viewport_at, Vec2 viewport_size);
  void Flush();
  void Triangles(const DrawState& state, std::span<const Vertex> vertices, std::span<const uint16_t> indices) override;
  void Mask(const DrawState& state, std::span<const Vertex> vertices, std::span<const uint16_t> indices,
            bool raise) override;
  uint8_t SceneMask(int32_t order) override;
  Vec2 ToPixels(Vec3 world) const override;
  Vec3 Forward() const override { return forward_; }

  int calls = 0, vertices = 0;  // since somebody set them to 0

 private:
  enum Step : uint8_t { Draw, Raise, Lower, Mark };
  struct Corner {
    Vertex vertex;
    uint8_t slot, ink, unused[2];
  };
  void Put(const DrawState& state, std::span<const Vertex> vertices, std::span<const uint16_t> indices, Step step);
  bool FindSlot(const DrawState& state, uint8_t& slot);
  void SetStencil() const;
  void SetClip(Rect clip) const;
  void ClearMarks();

  static constexpr uint8_t kPictures = FlatShaders::kPictures, kNoPicture = 255;  // kPictures: the slot of the letters
  std::vector<Corner> corners_;
  std::vector<uint16_t> indices_;
  const Texture* slots_[kPictures + 1] = {};
  DrawState state_;
  Step step_ = Draw;
  Mat4 view_projection_;
  Vec3 forward_;
  Vec2 viewport_at_, viewport_size_;
  std::vector<const SpriteMask*> marked_, wanted_;  // whose places bear the last mark
  uint8_t mark_ = 0;
  GLuint array_ = 0, buffers_[2] = {};
  FlatShaders shaders_;
};

}  // namespace engine
