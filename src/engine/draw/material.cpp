#include "engine/draw/material.h"

namespace engine {

void Material::Set(std::string_view name, float x, float y, float z, float w) {
  for (auto& v : values_)
    if (v.name == name) return void(v.value = {x, y, z, w});
  values_.push_back({std::string(name), {x, y, z, w}});
}
std::array<float, 4> Material::Get(std::string_view name) const {
  for (auto& v : values_)
    if (v.name == name) return v.value;
  return {};
}

}  // namespace engine
