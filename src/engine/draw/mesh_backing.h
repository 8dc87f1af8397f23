#pragma once
#include <GLES3/gl3.h>

#include "engine/draw/mesh.h"

namespace engine {

struct Mesh::Backing {
  GLuint array = 0, buffers[2] = {};
  explicit Backing(const MeshShape& shape);  // hands it to the graphics processor
  ~Backing();
};

}  // namespace engine
