#pragma once
#include <deque>
#include <tuple>
#include <vector>
#include "config/hub/config_manager_base.h"
#include "engine/data/fields.h"
#include "engine/data/type_name.h"

template <class Module>
inline constexpr char kHubModule = 0;
ConfigManagerBase& FindHubModule(const void* key);  // &kHubModule<Module>; creates the module on first use

// A table of a module. Replaced rows stay in memory, because features may still refer to them.
template <class Row>
class HubTable : public HubTableBase {
 public:
  HubTable() : HubTableBase(engine::detail::TypeName<Row>()) {}
  const std::vector<Row>& Rows() const { return generations_.back(); }

 private:
  void Read(engine::JsonReader& in, const int32_t* onlyGroup) override;
  void Keep() override { generations_.push_back(std::move(read_)); }

  std::vector<Row> read_;
  std::deque<std::vector<Row>> generations_{1};
};

// A module of the hub, described by its class, the lowest versions of settings that it accepts, and the row types of
// its tables. A table has the same name as its row type.
//   class TripleGiftPackConfigManager : public ConfigModule<TripleGiftPackConfigManager, 1, 1, Mapping, Group> {};
template <class Self, int32_t versionMinIOS, int32_t versionMinAndroid, class... Rows>
class ConfigModule : public ConfigManagerBase {
 public:
  static Self& Instance() {
    static auto& instance = static_cast<Self&>(FindHubModule(&kHubModule<Self>));
    return instance;
  }

  // Returns the current rows; empty if there are no settings at all. They stay valid for the whole run, even after
  // newer ones have arrived.
  template <class Row>
  const std::vector<Row>& GetConfig(CacheOperate op = CacheOperate::None, int64_t durationMs = -1) {
    Prepare(op, durationMs);
    return std::get<HubTable<Row>>(tables_).Rows();
  }

 protected:
  ConfigModule()
      : ConfigManagerBase(engine::detail::TypeName<Self>(), versionMinIOS, versionMinAndroid,
                          {&std::get<HubTable<Rows>>(tables_)...}) {}

 private:
  std::tuple<HubTable<Rows>...> tables_;
};
