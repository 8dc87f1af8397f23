#pragma once
#include <array>
#include <vector>

#include "engine/draw/flat_shaders.h"
#include "engine/draw/painter.h"

namespace engine {

class SpriteMask;

// Collects everything flat that cameras see, in as few draw calls as possible: one call can use several pictures and
// the sheets of letters, so that labels over images cost nothing extra. A frame is drawn when it is complete, and only
// if it differs from the last one.
class Batch : public Painter {
 public:
  Batch();
  ~Batch() override;
  void Clear();                                                                              // before each frame
  void Begin(const Mat4& viewProjection, Vec3 forward, Vec2 viewportAt, Vec2 viewportSize);  // starts the next view
  bool Changed() const;                 // compared with the last frame
  bool ChangedFrom(size_t view) const;  // the same, but ignores the views before this one
  void Send();                          // uploads all views; called once before they are drawn
  void Draw(size_t view);
  void PrepareNext() { shaders_.PrepareNext(); }
  void Triangles(const DrawState& state, std::span<const Vertex> vertices, std::span<const uint16_t> indices) override;
  void Mask(const DrawState& state, std::span<const Vertex> vertices, std::span<const uint16_t> indices,
            bool raise) override;
  uint8_t SceneMask(int32_t order) override;
  Vec2 ToPixels(Vec3 world) const override;
  Vec3 Forward() const override { return forward_; }

  int Calls() const { return int(now_.calls.size()); }
  int Vertices() const { return int(now_.corners.size()); }

 private:
  static constexpr uint8_t kPictures = FlatShaders::kPictures, kNoPicture = 255;  // kPictures: the slot of the letters
  enum Step : uint8_t { Plain, Raise, Lower, Mark, Clean };
  struct Corner {
    Vertex vertex;
    uint8_t slot, ink, unused[2];
  };
  struct Call {
    DrawState state;
    Step step = Plain;
    std::array<const Texture*, kPictures + 1> slots{};
    size_t base = 0;            // the corner that its indices count from
    size_t first = 0, end = 0;  // indices
    bool operator==(const Call&) const = default;
  };
  struct View {
    Mat4 projection;
    Vec2 at, size;
    size_t first = 0, corner = 0, index = 0, value = 0;  // where its calls, corners, indices and values begin
  };
  struct Frame {
    std::vector<Corner> corners;
    std::vector<uint16_t> indices;
    std::vector<Call> calls;
    std::vector<View> views;
    std::vector<float> values;  // of materials
  };
  void Put(const DrawState& state, std::span<const Vertex> vertices, std::span<const uint16_t> indices, Step step);
  static bool FindSlot(Call& call, const DrawState& state, uint8_t& slot);
  void Draw(const Call& call, const View& view);
  static void SetStencil(const Call& call);
  static void SetClip(Rect clip, const View& view);
  void ClearMarks();

  Frame now_, before_;
  Vec3 forward_;
  std::vector<const SpriteMask*> marked_, wanted_;  // marked_: in the stencil with value mark_; wanted_: needed now
  uint8_t mark_ = 0;
  GLuint array_ = 0, buffers_[2] = {};
  FlatShaders shaders_;
};

}  // namespace engine
