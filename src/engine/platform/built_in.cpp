#include "engine/platform/built_in.h"

#include "engine/files/files.h"
#include "engine/platform/platform.h"

namespace engine {

bool ReadBuiltIn(std::string_view address, std::string& bytes) {
  return ReadFile(Platform::Get().contentFolder + "/" + std::string(address), bytes) == FileResult::Done;
}

}  // namespace engine
