#pragma once
#include <GLES3/gl3.h>

#include "engine/draw/mesh.h"

namespace engine {

struct Mesh::Backing {
  GLuint array = 0, buffers[2] = {};
  size_t whole = 0;  // corners of its triangles with those of the outline, which follow
  // Hands it to the graphics processor. An outline runs around small details, or around the whole alone.
  Backing(const MeshShape& shape, bool details);
  ~Backing();
};

}  // namespace engine
