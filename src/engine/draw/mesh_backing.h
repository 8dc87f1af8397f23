#pragma once
#include <GLES3/gl3.h>

#include "engine/draw/mesh.h"

namespace engine {

struct Mesh::Backing {
  GLuint array = 0, buffers[2] = {};
  size_t whole = 0;  // number of indices, first those of its triangles, then those of its outline
  // Uploads the mesh to the graphics processor. `details`: small details have outlines, too, not only the whole thing.
  Backing(const MeshShape& shape, bool details);
  ~Backing();
};

}  // namespace engine
