#pragma once
#include <deque>
#include <tuple>
#include <vector>
#include "config/hub/config_manager_base.h"
#include "engine/data/fields.h"
#include "engine/data/text.h"
#include "engine/data/type_name.h"

// A module of the hub: its class, the lowest versions that it takes, and the rows of its tables. A table is called like
// its rows.
//   class TripleGiftPackConfigManager : public ConfigModule<TripleGiftPackConfigManager, 1, 1, Mapping, Group> {};
template <class Self, int32_t versionMinIOS, int32_t versionMinAndroid, class... Rows>
class ConfigModule : public ConfigManagerBase {
 public:
  static Self& Instance() {
    static auto* instance = new Self;
    return *instance;
  }

  // The rows as they are now; none while there are no settings at all. They stay where they are for the whole run, also
  // when newer ones have come.
  template <class Row>
  const std::vector<Row>& GetConfig(CacheOperate op = CacheOperate::None, int64_t durationMs = -1) {
    Prepare(op, durationMs);
    static const std::vector<Row> nothing;
    auto& tables = std::get<Generations<Row>>(tables_);
    return tables.empty() ? nothing : tables.back();
  }

 protected:
  ConfigModule() : ConfigManagerBase(engine::detail::TypeName<Self>(), versionMinIOS, versionMinAndroid) {}

 private:
  template <class Row>
  using Generations = std::deque<std::vector<Row>>;

  bool TryParseJsonData(const std::string& json, std::optional<int32_t> onlyGroup) override;

  std::tuple<Generations<Rows>...> tables_;
};

template <class Self, int32_t versionMinIOS, int32_t versionMinAndroid, class... Rows>
bool ConfigModule<Self, versionMinIOS, versionMinAndroid, Rows...>::TryParseJsonData(const std::string& json,
                                                                                     std::optional<int32_t> onlyGroup) {
  engine::JsonReader in(json);
  std::tuple<std::optional<std::vector<Rows>>...> read;
  std::string_view key;
  if (json.empty() || !in.BeginObject()) return false;
  auto take = [&]<class Row>(std::optional<std::vector<Row>>& rows) {
    if (rows || !engine::EqualNoCase(key, engine::detail::TypeName<Row>())) return false;
    rows = engine::ReadRows<Row>(in);
    if constexpr (requires(Row row) { row.UserGroup; })
      if (onlyGroup) std::erase_if(*rows, [&](const Row& row) { return row.UserGroup != *onlyGroup; });
    return true;
  };
  while (in.NextMember(key))
    if (!(take(std::get<std::optional<std::vector<Rows>>>(read)) || ...)) in.Skip();
  // All tables or none: rows of two versions would contradict each other.
  if (!(std::get<std::optional<std::vector<Rows>>>(read) && ...)) return false;
  (std::get<Generations<Rows>>(tables_).push_back(std::move(*std::get<std::optional<std::vector<Rows>>>(read))), ...);
  return true;
}
