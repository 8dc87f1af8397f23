#pragma once
#include <string>
#include <string_view>
#include "core/services/service.h"

// The texts of the current language, by key: "&key.UI_common_ok".
class TextsService {
 public:
  virtual ~TextsService() = default;
  virtual std::string Get(std::string_view key) const { return std::string(key); }
};
using Texts = Service<TextsService>;
