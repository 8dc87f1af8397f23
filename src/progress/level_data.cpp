#include "progress/level_data.h"

#include "engine/data/fields.h"

using namespace engine;

namespace {

struct Kept {
  int32_t level = 0, attempt = 1, stars = 0, playType = 0;
  bool win = false;
  float LastTimes = 0;
  std::vector<int32_t> tripleIds, tripleCnts;
};

}  // namespace

std::string TMatchLevelData::ToJson() const {
  Kept kept{level, attempt, stars, int32_t(playType), win, LastTimes, {}, {}};
  for (auto [id, count] : tripleItems) kept.tripleIds.push_back(id), kept.tripleCnts.push_back(count);
  JsonWriter out;
  out.BeginObject();
  out.Key("data");
  WriteFields(&kept, FieldsOf<Kept>(), out);
  out.Key("layoutCfg");
  WriteFields(&layoutCfg, FieldsOf<TMatch::Layout>(), out);
  out.EndObject();
  return std::string(out.Text());
}

std::shared_ptr<TMatchLevelData> TMatchLevelData::FromJson(const std::string& text) {
  auto made = std::make_shared<TMatchLevelData>();
  Kept kept;
  JsonReader in(text);
  std::string_view name;
  if (!in.BeginObject()) return nullptr;
  while (in.NextMember(name)) {
    if (name == "data")
      ReadFields(&kept, FieldsOf<Kept>(), in);
    else if (name == "layoutCfg")
      ReadFields(&made->layoutCfg, FieldsOf<TMatch::Layout>(), in);
    else
      in.Skip();
  }
  if (!in.Error().empty() || kept.tripleIds.size() != kept.tripleCnts.size()) return nullptr;
  made->level = kept.level;
  made->attempt = kept.attempt;
  made->stars = kept.stars;
  made->playType = TMatchPlayType(kept.playType);
  made->win = kept.win;
  made->LastTimes = kept.LastTimes;
  for (size_t i = 0; i < kept.tripleIds.size(); ++i) made->tripleItems[kept.tripleIds[i]] = kept.tripleCnts[i];
  return made;
}
