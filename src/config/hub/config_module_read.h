#pragma once
// How modules read their rows. Only needed where modules are created, not where they are used.
#include "config/hub/config_module.h"

template <class Row>
void HubTable<Row>::Read(engine::JsonReader& in, const int32_t* onlyGroup) {
  read_ = engine::ReadRows<Row>(in);
  if constexpr (requires(Row row) { row.UserGroup; })
    if (onlyGroup) std::erase_if(read_, [&](const Row& row) { return row.UserGroup != *onlyGroup; });
}

struct HubModuleMaker {
  const void* key;
  ConfigManagerBase* (*make)();
};
bool AddHubModules(std::initializer_list<HubModuleMaker> makers);

// Called from several files, because one with all modules would take a minute to compile.
template <class... Module>
bool MakeHubModules() {
  return AddHubModules({{&kHubModule<Module>, []() -> ConfigManagerBase* {
                           static auto* module = new Module;
                           return module;
                         }}...});
}
