#pragma once
#include <memory>

#include "engine/draw/painter.h"
#include "engine/draw/shader.h"

namespace engine {

// Gathers triangles until something changes that one draw call cannot hold. Two pictures and one sheet of letters can
// take turns within a call, so that labels over images cost nothing extra.
class Batch : public Painter {
 public:
  Batch();
  ~Batch() override;
  void Begin(const Mat4& view_projection, Vec2 viewport_at, Vec2 viewport_size);
  void Flush();
  void Triangles(const DrawState& state, std::span<const Vertex> vertices, std::span<const uint16_t> indices) override;
  void Mask(const DrawState& state, std::span<const Vertex> vertices, std::span<const uint16_t> indices,
            bool raise) override;
  Vec2 ToPixels(Vec3 world) const override;

  int calls = 0, vertices = 0;  // since somebody set them to 0

 private:
  enum Step : uint8_t { Draw, Raise, Lower };
  struct Corner {
    Vertex vertex;
    uint8_t slot, ink, unused[2];
  };
  void Put(const DrawState& state, std::span<const Vertex> vertices, std::span<const uint16_t> indices, Step step);
  bool FindSlot(const DrawState& state, uint8_t& slot);
  const ShaderProgram& ProgramFor(const Material* material);

  static constexpr int kPictures = 2;
  std::vector<Corner> corners_;
  std::vector<uint16_t> indices_;
  const Texture* slots_[kPictures + 1] = {};
  DrawState state_;
  Step step_ = Draw;
  Mat4 view_projection_;
  Vec2 viewport_at_, viewport_size_;
  GLuint array_ = 0, buffers_[2] = {};
  std::unique_ptr<ShaderProgram> plain_;
};

}  // namespace engine
