#pragma once
#include <array>
#include <memory>
#include <string>
#include <vector>
#include "engine/draw/drawable.h"
#include "engine/draw/mesh_shape.h"
#include "engine/scene/asset.h"

namespace engine {

class FlatMesh;

// A solid thing of one or more hues. Written as XML: puffs, lathed profiles and tubes, see solid.h.
class Mesh : public Asset, public MeshShape {
 public:
  static constexpr const char* kKind = "solid";
  static std::shared_ptr<Asset> Decode(std::string xml, std::string_view address);
  Mesh();
  ~Mesh() override;
  void MoveCorners(const std::vector<Vec3>& to);  // in their order; those beyond the list stay

  // The same with ever fewer triangles, for places where it is small. The last one casts its shadow.
  std::array<MeshShape, 3> rougher;
  const MeshShape& Level(size_t level) const { return level == 0 ? *this : rougher[level - 1]; }

  struct Backing;  // the renderer's own, one a level
  mutable std::array<std::unique_ptr<Backing>, 4> backing;
};

struct MeshLook {
  float outline = 3.2f;  // in ScreenUnits
  Color outline_color;   // only when marked
  bool marked = false;   // a thick outline of that colour: chosen items
  Color tint;
  float saturation = 1, contrast = 1;
  float flash = 0;  // towards white
};

// Shows a mesh at its node.
class MeshRenderer : public Drawable {
 public:
  void SetMesh(std::shared_ptr<Mesh> mesh) { mesh_ = std::move(mesh); }
  const std::shared_ptr<Mesh>& GetMesh();
  MeshLook look;
  Setting<std::string> mesh;  // the address
  Setting<bool> casts_shadow{true};

  Bounds WorldBounds() const override;
  void OnCreated() override;
  void AddMeshes(MeshPass& pass) override;

 private:
  std::shared_ptr<Mesh> mesh_;
};

// How solid things are lit. One light for all; the floor only takes shadows.
struct MeshLight {
  Vec3 toward{-0.35f, 1, -0.32f};  // the light, from the things
  float floor = -1e9f;             // the height at which shadows lie; none below -1e8
  Vec2 low, high;                  // the floor's edges, x and z; none: as far as the light reaches
  Vec3 center;                     // of what casts shadows
  float reach = 9;                 // half the width of that place
  Vec3 up{0, 0, 1};                // of the shadows' picture; not along the light
};
MeshLight& SolidLight();

// All meshes that one camera sees.
class MeshPass {
 public:
  void Add(const Mesh& mesh, const Mat4& place, const MeshLook& look, bool casts_shadow);
  void Add(const FlatMesh& ground) { grounds_.push_back(&ground); }
  void Clear();
  bool Empty() const { return keys_.empty(); }  // but for grounds
  const std::vector<const FlatMesh*>& Grounds() const { return grounds_; }
  uint64_t Digest(uint64_t before) const;  // another one as soon as something looks different

 private:
  friend class MeshDrawer;
  enum class Seen : uint8_t { Whole, Partly, Hardly };  // others may lie on it
  struct Key {
    const Mesh* mesh;
    uint32_t index;
    bool marked, casts_shadow;
    Seen seen = Seen::Whole;
  };
  struct Instance {  // as the graphics processor reads it
    std::array<float, 12> rows;
    float outline, saturation, contrast, flash;
    Color mark, tint;
  };
  std::vector<const FlatMesh*> grounds_;
  std::vector<Key> keys_;
  std::vector<Instance> instances_;
};

}  // namespace engine
