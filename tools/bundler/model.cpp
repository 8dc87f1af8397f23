#include "model.h"

#include <assimp/postprocess.h>
#include <assimp/scene.h>
#include <meshoptimizer.h>

#include <algorithm>
#include <array>
#include <assimp/Importer.hpp>
#include <cmath>
#include <map>
#include <numeric>
#include <set>
#include <span>
#include <stdexcept>
#include <vector>

#include "engine/data/text.h"
#include "engine/draw/solid.h"
#include "engine/files/files.h"
#include "sources.h"

using namespace engine;

namespace {

constexpr size_t kColours = 12;  // of the hues: the others mark what the game itself colours or cuts out
constexpr size_t kOutline = 17;  // first steps of each hue, which only outlines show: those of gold and cream are brown
constexpr size_t kMost = 60000;  // corners, because solids count them in 16 bits
// A rougher form keeps this share of the triangles, times its fineness. That is about as many as other things have.
constexpr float kKept = 0.65f;
// Its surface may be off by this share of the size, times what its fineness lacks to 1.
constexpr float kOff = 0.1f;

struct Corner {
  Vec3 at, normal;
};

// Triangles of one hue that are connected.
struct Piece {
  std::vector<Corner> corners;
  std::vector<unsigned> triangles;  // three corners each
};

// Returns the row of the hue that the material is named after, as in "blue" or "Blue.001", or else of the nearest one.
size_t HueOf(const aiMaterial& material) {
  const std::string name = LowerAscii(material.GetName().C_Str());
  const auto wanted = std::ranges::find(kHues, std::string_view(name).substr(0, name.find_first_of(". _-")));
  if (wanted < kHues.begin() + kColours) return size_t(wanted - kHues.begin());
  aiColor3D colour(1, 1, 1), glow;
  material.Get(AI_MATKEY_COLOR_DIFFUSE, colour);
  material.Get(AI_MATKEY_COLOR_EMISSIVE, glow);
  colour = colour + glow;
  const std::vector<uint32_t> palette = PalettePixels();
  float nearest = 1e9f;
  size_t best = 0;
  for (size_t i = 0; i < kColours * kHueSteps; ++i) {
    if (i % kHueSteps < kOutline) continue;
    float away = 0, brighter = 0;
    for (unsigned k = 0; k < 3; ++k) {  // 3D programs calculate in linear light
      const float more = std::pow(colour[k], 1 / 2.2f) - float(palette[i] >> 8 * k & 255) / 255;
      away += more * more;
      brighter += more;
    }
    away -= brighter * brighter * 0.28f;  // brightness counts little, because a dark red is still a red
    if (away < nearest) nearest = away, best = i / kHueSteps;
  }
  return best;
}

// The different places where corners lie. At sharp edges, one place has a corner for each side.
struct Places {
  std::vector<Vec3> at;
  std::vector<unsigned> of;  // for each corner, the number of its place
  explicit Places(const std::vector<Corner>& corners) {
    std::map<std::array<float, 3>, unsigned> known;
    for (auto& corner : corners) {
      auto [place, added] = known.emplace(std::array{corner.at.x, corner.at.y, corner.at.z}, at.size());
      if (added) at.push_back(corner.at);
      of.push_back(place->second);
    }
  }
};

// Turns closed pieces whose outside is inside, as it is where the modeller has mirrored a part and applied that.
void TurnOut(Piece& piece) {
  const Places places(piece.corners);
  std::set<std::pair<unsigned, unsigned>> open;  // edges that have a triangle on one side only
  float volume = 0;
  for (size_t i = 0; i < piece.triangles.size(); i += 3) {
    auto place = [&](size_t k) { return places.of[piece.triangles[i + k % 3]]; };
    auto at = [&](size_t k) { return places.at[place(k)] - places.at[0]; };
    volume += Dot(at(0), Cross(at(1), at(2)));
    for (size_t k = 0; k < 3; ++k)
      if (!open.erase({place(k + 1), place(k)})) open.emplace(place(k), place(k + 1));
  }
  if (volume >= 0 || !open.empty()) return;
  for (auto& corner : piece.corners) corner.normal = corner.normal * -1;
  for (size_t i = 0; i < piece.triangles.size(); i += 3) std::swap(piece.triangles[i], piece.triangles[i + 1]);
}

// Splits a mesh into its pieces, because small ones, such as eyes, get a thin outline.
std::vector<Piece> Split(const aiMesh& mesh) {
  std::vector<Corner> corners;
  auto round = [](float v) { return std::round(v * 1e4f) / 1e4f; };  // as the text has it
  for (unsigned i = 0; i < mesh.mNumVertices; ++i) {
    const aiVector3D &at = mesh.mVertices[i], &normal = mesh.mNormals[i];
    // Mirrored, because the game's world is left-handed.
    corners.push_back({{round(-at.x), round(at.y), round(at.z)}, {-normal.x, normal.y, normal.z}});
  }
  const Places places(corners);
  std::vector<unsigned> leads(places.at.size());  // to another place of the same piece, in the end to its first
  std::iota(leads.begin(), leads.end(), 0);
  auto first = [&](unsigned corner) {
    unsigned place = places.of[corner];
    while (leads[place] != place) place = leads[place] = leads[leads[place]];
    return place;
  };
  const std::span faces(mesh.mFaces, mesh.mNumFaces);
  for (auto& face : faces)
    for (int k : {1, 2}) leads[first(face.mIndices[k])] = first(face.mIndices[0]);
  std::map<unsigned, Piece> pieces;
  std::map<unsigned, unsigned> moved;
  for (auto& face : faces) {
    const std::span i(face.mIndices, 3);
    const Corner &a = corners[i[0]], &b = corners[i[1]], &c = corners[i[2]];
    // The normals tell which side is outside. The order of the corners is wrong in parts that the modeller mirrored.
    if (Dot(Cross(b.at - a.at, c.at - a.at), a.normal + b.normal + c.normal) < 0) std::swap(i[1], i[2]);
    Piece& piece = pieces[first(i[0])];
    for (unsigned corner : i) {
      auto [at, added] = moved.emplace(corner, piece.corners.size());
      if (added) piece.corners.push_back(corners[corner]);
      piece.triangles.push_back(at->second);
    }
  }
  std::vector<Piece> list;
  for (auto& [place, piece] : pieces) {
    TurnOut(piece);
    list.push_back(std::move(piece));
  }
  return list;
}

// Returns fewer triangles that have about the same form.
std::vector<unsigned> Simplify(const Piece& piece, float fineness) {
  const Places places(piece.corners);
  std::vector<std::vector<unsigned>> sides(places.at.size());  // the corners at each place
  for (unsigned i = 0; i < places.of.size(); ++i) sides[places.of[i]].push_back(i);
  std::vector<unsigned> all, fewer(piece.triangles.size());
  for (unsigned corner : piece.triangles) all.push_back(places.of[corner]);
  fewer.resize(meshopt_simplify(fewer.data(), all.data(), all.size(), &places.at[0].x, places.at.size(), sizeof(Vec3),
                                size_t(float(all.size()) * fineness * kKept), kOff * (1 - fineness),
                                meshopt_SimplifyLockBorder));  // another hue may begin there
  for (size_t i = 0; i < fewer.size(); i += 3) {
    auto at = [&](size_t k) { return places.at[fewer[i + k]]; };
    const Vec3 out = Cross(at(1) - at(0), at(2) - at(0));
    for (size_t k = i; k < i + 3; ++k)
      fewer[k] = *std::ranges::max_element(sides[fewer[k]], {},
                                           [&](unsigned corner) { return Dot(piece.corners[corner].normal, out); });
  }
  return fewer;
}

aiMatrix4x4 PlaceOf(const aiNode* node) {
  aiMatrix4x4 place;
  for (; node; node = node->mParent) place = node->mTransformation * place;
  return place;
}
const aiNode* FindBone(const aiNode& node, const aiString& name) {
  if (node.mName == name && !node.mNumMeshes) return &node;  // a mesh may be called like a bone
  for (auto* child : std::span(node.mChildren, node.mNumChildren))
    if (auto* bone = FindBone(*child, name)) return bone;
  return nullptr;
}
// Returns the bone nearest to the mesh, because another figure may have bones with the same names.
const aiNode* BoneOf(const aiNode* mesh, const aiString& name) {
  const aiNode* bone = nullptr;
  for (; mesh && !bone; mesh = mesh->mParent) bone = FindBone(*mesh, name);
  return bone;
}
// Puts the corners of meshes with a skeleton where it holds them. The places of their own nodes don't count for these.
void Pose(const aiScene& scene, const aiNode& node) {
  for (auto* child : std::span(node.mChildren, node.mNumChildren)) Pose(scene, *child);
  const aiMatrix4x4 back = PlaceOf(&node).Inverse();
  for (unsigned m : std::span(node.mMeshes, node.mNumMeshes)) {
    aiMesh& mesh = *scene.mMeshes[m];
    std::vector<aiVector3D> corners(mesh.mNumVertices), normals(mesh.mNumVertices);
    std::vector<float> held(mesh.mNumVertices);
    for (auto* bone : std::span(mesh.mBones, mesh.mNumBones)) {
      const aiMatrix4x4 move = back * PlaceOf(BoneOf(&node, bone->mName)) * bone->mOffsetMatrix;
      for (auto& [i, weight] : std::span(bone->mWeights, bone->mNumWeights)) {
        held[i] += weight;
        corners[i] += move * mesh.mVertices[i] * weight;
        if (mesh.HasNormals()) normals[i] += aiMatrix3x3(move) * mesh.mNormals[i] * weight;
      }
    }
    for (unsigned i = 0; i < mesh.mNumVertices; ++i) {
      if (held[i] <= 0) continue;
      mesh.mVertices[i] = corners[i] / held[i];
      if (mesh.HasNormals()) mesh.mNormals[i] = normals[i].NormalizeSafe();
    }
  }
}

// Gives a mesh the form that its shape keys are set to.
void Reshape(aiMesh& mesh) {
  auto blend = [&](aiVector3D* all, auto shaped) {
    const std::vector<aiVector3D> plain(all, all + mesh.mNumVertices);
    for (auto* key : std::span(mesh.mAnimMeshes, mesh.mNumAnimMeshes))
      for (size_t i = 0; key->*shaped && i < plain.size(); ++i) all[i] += ((key->*shaped)[i] - plain[i]) * key->mWeight;
  };
  blend(mesh.mVertices, &aiAnimMesh::mVertices);
  if (mesh.HasNormals()) blend(mesh.mNormals, &aiAnimMesh::mNormals);
}

// Gives each face corners of its own. Without that, the library finds wrong normals for models that have none.
void SplitCorners(aiMesh& mesh) {
  std::vector<aiVector3D> corners;
  for (auto& face : std::span(mesh.mFaces, mesh.mNumFaces))
    for (unsigned& corner : std::span(face.mIndices, face.mNumIndices)) {
      corners.push_back(mesh.mVertices[corner]);
      corner = unsigned(corners.size() - 1);
    }
  delete[] mesh.mVertices;
  mesh.mVertices = new aiVector3D[corners.size()];
  mesh.mNumVertices = unsigned(corners.size());
  std::ranges::copy(corners, mesh.mVertices);
}

}  // namespace

std::string ReadModel(const std::string& path) {
  if (LowerAscii(path).ends_with(".obj"))
    for (auto& file : MaterialFiles(path))
      if (!FileExists(file))
        throw std::runtime_error(Format("takes its colours from {0}, which isn't in this folder: copy it there",
                                        file.substr(path.rfind('/') + 1)));
  Assimp::Importer importer;
  importer.SetPropertyInteger(AI_CONFIG_PP_SBP_REMOVE, aiPrimitiveType_POINT | aiPrimitiveType_LINE);
  importer.SetPropertyInteger(AI_CONFIG_PP_RVC_FLAGS, aiComponent_TEXCOORDS | aiComponent_COLORS |
                                                          aiComponent_TANGENTS_AND_BITANGENTS |
                                                          aiComponent_BONEWEIGHTS);
  const bool scenery = path.find("/SpriteAtlas/") != path.npos;
  importer.SetPropertyBool(AI_CONFIG_PP_PTV_NORMALIZE, !scenery);       // moves it to the middle, with a radius of 1
  importer.SetPropertyFloat(AI_CONFIG_PP_GSN_MAX_SMOOTHING_ANGLE, 40);  // for models without normals
  // Removes lines and points first, because they would count for the size.
  const aiScene* scene =
      importer.ReadFile(path, aiProcess_FindInvalidData | aiProcess_Triangulate | aiProcess_SortByPType);
  for (unsigned m = 0; scene && m < scene->mNumMeshes; ++m) Reshape(*scene->mMeshes[m]);
  if (scene) Pose(*scene, *scene->mRootNode);
  for (unsigned m = 0; scene && m < scene->mNumMeshes; ++m) {
    aiMesh& mesh = *scene->mMeshes[m];
    for (unsigned i = 0; mesh.HasVertexColors(0) && i < mesh.mNumVertices; ++i)
      if (const aiColor4D& colour = mesh.mColors[0][i]; std::min({colour.r, colour.g, colour.b}) < 1)
        throw std::runtime_error("has vertex colours: remove them, and use a material for each colour");
    if (!mesh.HasNormals()) SplitCorners(mesh);
  }
  // Finds missing normals before the parts are moved, because those of mirrored parts would point inwards.
  if (scene) scene = importer.ApplyPostProcessing(aiProcess_RemoveComponent | aiProcess_GenSmoothNormals);
  if (scene) scene = importer.ApplyPostProcessing(aiProcess_PreTransformVertices | aiProcess_JoinIdenticalVertices);
  if (!scene)
    throw std::runtime_error(
        Format("not a valid model with surfaces, export it again: {0}", importer.GetErrorString()));
  std::vector<std::pair<size_t, Piece>> pieces;  // with their hues
  size_t corners = 0;
  for (unsigned m = 0; m < scene->mNumMeshes; ++m) {
    const aiMaterial& material = *scene->mMaterials[scene->mMeshes[m]->mMaterialIndex];
    for (int kind = aiTextureType_DIFFUSE; kind <= AI_TEXTURE_TYPE_MAX; ++kind)
      if (material.GetTextureCount(aiTextureType(kind)))
        throw std::runtime_error(
            Format("the material \"{0}\" has a texture: remove it, and use a material for each colour",
                   material.GetName().C_Str()));
    const size_t hue = HueOf(material);
    for (auto& piece : Split(*scene->mMeshes[m])) {
      corners += piece.corners.size();
      pieces.emplace_back(hue, std::move(piece));
    }
  }
  if (pieces.empty()) throw std::runtime_error("the model is empty: export it with its meshes");
  if (corners > kMost)
    throw std::runtime_error(Format("{0} corners, but at most {1} are allowed: simplify the model", corners, kMost));
  std::string text = scenery ? "<Solid view=\"-30 225 0\">" : "<Solid>";
  auto add = [&](Vec3 v) { text += Format("{0:0.####} {1:0.####} {2:0.####} ", v.x, v.y, v.z); };
  for (auto& [hue, piece] : pieces) {
    text += Format("<Mesh hue=\"{0}\" corners=\"", kHues[hue]);
    for (auto& [at, normal] : piece.corners) add(at), add(normal);
    for (size_t level = 0; level <= kRougher.size(); ++level) {
      text += Format("\" faces{0}=\"", level);
      for (unsigned corner : level ? Simplify(piece, kRougher[level - 1]) : piece.triangles)
        text += std::to_string(corner) + ' ';
    }
    text += "\"/>";
  }
  return text + "</Solid>";
}

std::vector<std::string> MaterialFiles(const std::string& path) {
  constexpr std::string_view kBefore = "mtllib ";
  const std::string obj = ReadWhole(path), folder = path.substr(0, path.rfind('/') + 1);
  std::vector<std::string> paths;
  for (auto line : Split(obj, '\n', false))
    if (line.starts_with(kBefore)) paths.push_back(folder + std::string(Trim(line.substr(kBefore.size()))));
  return paths;
}
