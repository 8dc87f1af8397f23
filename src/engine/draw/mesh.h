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

// A solid 3D thing of one or more hues. Its XML consists of puffs, lathed profiles, tubes and so on, see solid.h.
class Mesh : public Asset, public MeshShape {
 public:
  static constexpr const char* kKind = "solid";
  static std::shared_ptr<Asset> Decode(std::string xml, std::string_view address);
  Mesh();
  ~Mesh() override;
  void MoveCorners(const std::vector<Vec3>& to);  // in the order of `corners`; those beyond the end of the list stay

  // The same thing with fewer and fewer triangles, for when it is small on the screen. The last one casts its shadow.
  std::array<MeshShape, 3> rougher;
  const MeshShape& Level(size_t level) const { return level == 0 ? *this : rougher[level - 1]; }

  struct Backing;  // for the renderer only, one for each level
  mutable std::array<std::unique_ptr<Backing>, 4> backing;
};

struct MeshLook {
  float outline = 3.2f;  // in ScreenUnits
  Color outlineColor;    // only when marked
  bool marked = false;   // true: selected, so it has a thick outline in outlineColor
  Color tint;
  float saturation = 1, contrast = 1;
  float flash = 0;  // towards white
};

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

// The light that all solid things share, and the floor, which only shows their shadows.
struct MeshLight {
  Vec3 toward{-0.35f, 1, -0.32f};  // the direction from the things to the light
  float floor = -1e9f;             // the height of the floor; below -1e8: no floor and no shadows
  Vec2 low, high;                  // the floor's edges in x and z; both equal: as far as the light reaches
  Vec3 center;                     // the middle of the area where things cast shadows
  float reach = 9;                 // half the width of that area
  Vec3 up{0, 0, 1};                // the upper side of the shadow map; must not be parallel to the light
};
MeshLight& SolidLight();

// All meshes that one camera sees.
class MeshPass {
 public:
  void Add(const Mesh& mesh, const Mat4& place, const MeshLook& look, bool casts_shadow);
  void Add(const FlatMesh& ground) { grounds_.push_back(&ground); }
  void Clear();
  bool Empty() const { return keys_.empty(); }  // ignores grounds
  const std::vector<const FlatMesh*>& Grounds() const { return grounds_; }
  uint64_t Digest(uint64_t before) const;  // changes as soon as something looks different

 private:
  friend class MeshDrawer;
  enum class Seen : uint8_t { Whole, Partly, Hardly };  // how much of it is visible beneath others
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
