#pragma once
#include <string>
#include <vector>

// Returns a model from a 3D program, .glb or .obj, as a solid thing of meshes: in the usual size, or as large as it is
// if it belongs to an atlas, where the scenery is. Throws std::runtime_error with what is wrong with the model and what
// to do.
std::string ReadModel(const std::string& path);
// Returns the paths of the files from which an OBJ takes its colours: mtllib Box.mtl
std::vector<std::string> MaterialFiles(const std::string& path);
