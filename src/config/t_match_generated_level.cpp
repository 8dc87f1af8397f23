// Generates the levels that no table has: several normal ones, then a hard one, then a demon, and so on. Sometimes a
// hand-made level takes the place of a generated one.
#include <algorithm>

#include "config/t_match_config_manager.h"
#include "core/time/time_text.h"
#include "engine/data/numbers.h"
#include "engine/data/preferences.h"
#include "engine/data/random.h"
#include "engine/data/text.h"
#include "engine/object/log.h"

using namespace engine;

namespace {
// Keys of the device's settings. The misspellings have to stay because installed games use them.
constexpr const char* kCacheKey = "TMacthCacheDynamicCfg{0}";
constexpr const char* kDifficultyKey = "TMatchCacheKeyDynamicN{0}";
constexpr const char* kSpecialKey = "TMacthCacheKeyDynamicSpecialIndex";
constexpr const char* kLastDifficultyKey = "TMatchCacheKeyPreDifficult";

enum Difficulty : int32_t { Normal = 1, Hard, Demon };

bool Has(const std::vector<int32_t>& list, int32_t value) {
  return std::find(list.begin(), list.end(), value) != list.end();
}
// Draws a number from a range (least, most), both included.
int32_t Draw(const std::vector<int32_t>& range) {
  return range.size() < 2 ? (range.empty() ? 0 : range[0]) : Chance().Range(range[0], range[1] + 1);
}
template <class T>
const T& ByDifficulty(int32_t difficulty, const T& normal, const T& hard, const T& demon) {
  return difficulty == Demon ? demon : difficulty == Hard ? hard : normal;
}
int32_t Sum(const std::vector<int32_t>& counts) {
  int32_t sum = 0;
  for (int32_t c : counts) sum += c;
  return sum;
}

// Draws items for a level, each only once. If no free item suits, Pick takes any other one, unless orAny is false.
class Picker {
 public:
  explicit Picker(const std::vector<TMatch::Item>& items) {
    for (auto& item : items)
      if (!item.Forbid) free_.push_back(&item);
  }
  template <class Suits>
  const TMatch::Item* Pick(Suits suits, bool orAny = true) {
    std::vector<const TMatch::Item*> candidates;
    for (auto* item : free_)
      if (suits(*item)) candidates.push_back(item);
    if (candidates.empty() && orAny) candidates = free_;
    if (candidates.empty()) return nullptr;
    auto* item = candidates[size_t(Chance().Range(0, int32_t(candidates.size())))];
    std::erase(free_, item);
    return item;
  }

 private:
  std::vector<const TMatch::Item*> free_;
};

struct Design {
  const TMatch::LayoutDesign& band;
  const TMatch::LayoutGroupDesign& group;
  const std::vector<int32_t>& firstTargetLayers;
  const std::vector<TMatch::Item>& items;
  int32_t difficulty;
};

using Cfg = TMatchConfigManager::TMacthDynamicCfg;

// Fills both layouts of a level, the normal one and the easier one, step by step.
class LayoutMaker {
 public:
  LayoutMaker(const Design& design, Cfg& cfg)
      : design_(design), normal_(cfg.NormalLayout), easier_(cfg.easyerLayout), picker_(design.items) {}
  void Make() {
    normal_.Id = TMatchConfigManager::TMatchDynamicNormalLayoutId;
    easier_.Id = TMatchConfigManager::TMatchDynamicEasyerLayoutId;
    normal_.DifficultyMark = easier_.DifficultyMark = design_.difficulty;
    normal_.LevelType = easier_.LevelType = design_.difficulty == Demon ? 2 : 1;
    PickTargets();
    if (targets_.empty()) return;
    CountTargets();
    PickAndCountOthers();
    SetTime();
  }

 private:
  using Item = TMatch::Item;
  static auto ColorOf(const Item& item) { return CommonUtils::GetItemColor(item); }
  template <class T>
  const T& By(const T& normal, const T& hard, const T& demon) const {
    return ByDifficulty(design_.difficulty, normal, hard, demon);
  }

  // Picks the items to collect: two of the same theme, then some that share the colour or the layer of one of these.
  void PickTargets() {
    first_ = picker_.Pick([&](auto& item) { return Has(design_.firstTargetLayers, item.Layer); });
    if (!first_) return;
    targets_.push_back(first_);
    second_ = picker_.Pick([&](auto& item) { return item.ThemeId == first_->ThemeId; });
    if (second_) targets_.push_back(second_);
    if (!second_) second_ = first_;
    auto& band = design_.band;
    for (int32_t i = Draw(By(band.TargetTypeNormal, band.TargetTypeHard, band.TargetTypeDemon)); i > 0; --i) {
      int32_t way = Chance().Range(1, 5);
      auto* like = way <= 2 ? first_ : second_;
      auto* item = picker_.Pick(
          [&](auto& other) { return way % 2 ? ColorOf(other) == ColorOf(*like) : other.Layer == like->Layer; });
      if (item) targets_.push_back(item);
    }
  }
  void CountTargets() {
    for (auto* target : targets_) {
      normal_.TargetItemId.push_back(target->Id);
      int32_t drawn = Chance().Range(design_.band.TargetCntMin, design_.band.TargetCntMax + 1);
      normal_.TargetItemCnt.push_back(std::max(CommonUtils::UpToMultipleOf3(drawn), 3));
    }
    easier_.TargetItemId = normal_.TargetItemId;
    easier_.TargetItemCnt = normal_.TargetItemCnt;
  }

  // Picks the items that lie in the way, and how many there are of each.
  void PickAndCountOthers() {
    auto& band = design_.band;
    int32_t types = Draw(By(band.UntargetTypeNormal, band.UntargetTypeHard, band.UntargetTypeDemon));
    int32_t factor = Draw(By(band.UntargetCntNormal, band.UntargetCntHard, band.UntargetCntDemon));
    auto total = ToInteger<int32_t>(design_.group.UntargetCntValue * float(factor));
    auto lower = ToInteger<int32_t>(By(band.UntargetNormalLower, band.UntargetHardLower, band.UntargetDemonLower) *
                                    float(total));
    PickOthers(types);
    AddOthers(normal_, CommonUtils::UpToMultipleOf3(Div(total, types)));
    AddOthers(easier_, CommonUtils::UpToMultipleOf3(Div(lower, types)));
  }
  // Picks the other items: some with a target's colour, the rest with a target's theme.
  void PickOthers(int32_t types) {
    auto& group = design_.group;
    auto alike =
        ToInteger<int32_t>(By(group.GarbleNormalValue, group.GarbleHardValue, group.GarbleDemonValue) * float(types));
    for (int32_t i = 0; i < types; ++i) {
      const Item* item;
      if (i < alike) {
        auto* like = Chance().Range(0, 2) ? second_ : first_;
        item = picker_.Pick([&](auto& other) { return ColorOf(other) == ColorOf(*like); });
      } else {
        auto* with = targets_[size_t(Chance().Range(0, int32_t(targets_.size())))];
        item = picker_.Pick([&](auto& other) { return other.ThemeId == with->ThemeId; });
      }
      if (item) others_.push_back(item);
    }
  }
  void AddOthers(TMatch::Layout& layout, int32_t amount) const {
    constexpr int32_t kOffsets[] = {6, 3, 0, -3, -6};
    std::vector<int32_t> few;  // items that occur only three times
    for (size_t i = 0; i < others_.size(); ++i) {
      int32_t count = std::max(amount + kOffsets[i % 5], 3);
      if (design_.difficulty == Demon && count == 3) {
        few.push_back(others_[i]->Id);
      } else {
        layout.NormalItemId.push_back(others_[i]->Id);
        layout.NormalItemCnt.push_back(count);
      }
    }
    if (design_.difficulty == Demon) Hide(layout, std::move(few));
  }
  // On demon levels, mixes the items that occur only three times with twice as many new ones, and keeps a random part
  // of them all.
  void Hide(TMatch::Layout& layout, std::vector<int32_t> pool) const {
    auto few = int32_t(pool.size());
    Picker strangers = picker_;
    for (int32_t i = 0; i < 2 * few; ++i)
      if (auto* item = strangers.Pick([](auto&) { return true; }, false)) pool.push_back(item->Id);
    Chance().Shuffle(pool);
    int32_t taken = std::min(Chance().Range(few, few + 4), int32_t(pool.size()));
    pool.resize(size_t(taken));
    layout.RandomItemId = std::move(pool);
    layout.RandomItemCnt.assign(size_t(taken), 3);
    layout.RandomItemCntRange.assign(size_t(taken), 0);
    layout.RandomItemMustHold.assign(size_t(taken), 1);
    layout.RandomItemIdCntMin = layout.RandomItemIdCntMax = taken;
  }

  void SetTime() {
    auto& band = design_.band;
    int32_t things = Sum(normal_.TargetItemCnt) + Sum(normal_.NormalItemCnt) + Sum(normal_.RandomItemCnt);
    auto seconds = ToInteger<int32_t>(By(band.TimeNormal, band.TimeHard, band.TimeDemon) * float(things));
    normal_.LevelTimes = easier_.LevelTimes = (seconds + 4) / 5 * 5;
  }

  const Design& design_;
  TMatch::Layout &normal_, &easier_;
  Picker picker_;
  const Item *first_ = nullptr, *second_ = nullptr;  // the first two targets
  std::vector<const Item*> targets_, others_;
};

// Writes a row as JSON, without its empty lists and texts.
void WriteRow(const void* row, const Fields& fields, JsonWriter& out) {
  out.BeginObject();
  for (auto& field : fields) {
    auto* member = static_cast<const char*>(row) + field.offset;
    JsonWriter alone;
    field.codec->write(member, alone);
    if (alone.Text() == "[]" || alone.Text() == "\"\"") continue;
    out.Key(field.name);
    field.codec->write(member, out);
  }
  out.EndObject();
}
std::string ToJson(const Cfg& cfg) {
  JsonWriter out;
  out.BeginObject();
  out.Key("Level");
  WriteRow(&cfg.Level, FieldsOf<TMatch::Level>(), out);
  out.Key("NormalLayout");
  WriteRow(&cfg.NormalLayout, FieldsOf<TMatch::Layout>(), out);
  out.Key("easyerLayout");
  WriteRow(&cfg.easyerLayout, FieldsOf<TMatch::Layout>(), out);
  out.EndObject();
  return std::string(out.Text());
}
// Returns false if the saved level is damaged or contains items that no longer exist.
bool FromJson(const std::string& text, const std::vector<TMatch::Item>& items, Cfg& cfg) {
  JsonReader in(text);
  std::string_view name;
  int layouts = 0;
  if (in.BeginObject())
    while (in.NextMember(name)) {
      if (name == "Level") {
        ReadFields(&cfg.Level, FieldsOf<TMatch::Level>(), in);
      } else if ((name == "NormalLayout" || name == "easyerLayout") && !in.Null()) {
        ReadFields(name == "NormalLayout" ? &cfg.NormalLayout : &cfg.easyerLayout, FieldsOf<TMatch::Layout>(), in);
        ++layouts;
      } else {
        in.Skip();
      }
    }
  if (!in.Error().empty()) {
    Log("can not Deserialize dynamic cfg!");
    return false;
  }
  if (layouts != 2) return false;
  for (auto* layout : {&cfg.NormalLayout, &cfg.easyerLayout})
    for (auto* ids : {&layout->TargetItemId, &layout->NormalItemId, &layout->RandomItemId})
      for (int32_t id : *ids)
        if (std::none_of(items.begin(), items.end(), [&](auto& item) { return item.Id == id; })) {
          Log("dynamicData inValid from local cache!");
          return false;
        }
  return true;
}

// Returns the design for the range of levels that contains this one, or else for the nearest range.
const TMatch::LayoutDesign& BandOf(const std::vector<TMatch::LayoutDesign>& bands, int32_t level) {
  static const TMatch::LayoutDesign nothing;
  auto distance = [&](auto& band) { return std::max({band.LevelMin - level, level - band.LevelMax, 0}); };
  auto nearest =
      std::min_element(bands.begin(), bands.end(), [&](auto& a, auto& b) { return distance(a) < distance(b); });
  return nearest == bands.end() ? nothing : *nearest;
}

// Returns the difficulty of a level. If it hasn't been planned yet, plans the next levels, too: normal ones, then a
// hard one, then a demon.
int32_t PlanDifficulty(const TMatch::LayoutDesign& band, int32_t level) {
  auto& store = Preferences::Get();
  auto key = [](int32_t n) { return Format(kDifficultyKey, n); };
  if (store.Has(key(level))) return int32_t(store.GetInt(key(level), Normal));
  int32_t normal = std::max(Draw(band.DifficultyValue), 0);
  store.InTransaction([&] {
    for (int32_t i = 0; i < normal; ++i) store.SetInt(key(level + i), Normal);
    store.SetInt(key(level + normal), Hard);
    store.SetInt(key(level + normal + 1), Demon);
  });
  return Normal;
}
}  // namespace

const TMatchConfigManager::TMacthDynamicCfg& TMatchConfigManager::GetDynamicCfg(int levelId) {
  if (auto known = dynamicCfgs_.find(levelId); known != dynamicCfgs_.end()) return known->second;
  auto& store = Preferences::Get();
  std::string key = Format(kCacheKey, levelId);
  if (std::string text = store.GetText(key); !text.empty()) {
    TMacthDynamicCfg cfg;
    if (FromJson(text, ItemList(), cfg)) return dynamicCfgs_[levelId] = std::move(cfg);
  }

  auto& band = BandOf(LayoutDesignList(), levelId);
  TMacthDynamicCfg cfg;
  cfg.Level.Id = cfg.Level.LevelId = levelId;
  cfg.Level.LevelUserGroup = 100;
  cfg.Level.LayoutId = TMatchDynamicNormalLayoutId;
  cfg.Level.EasierLayoutId = TMatchDynamicEasyerLayoutId;
  cfg.Level.ReduceGradeThreshold = band.ReduceGradeThreshold;
  int32_t difficulty = PlanDifficulty(band, levelId);

  // No hand-made level follows a demon.
  bool special = store.GetInt(kLastDifficultyKey, Normal) != Demon && Chance().Range(1, 101) <= band.SpecialRatio;
  std::vector<RowRef<TMatch::Layout>> byHand;
  if (special)
    byHand = layout_.AllIf(
        [&](auto& layout) { return layout.SpecialType == 1 && Has(layout.SpecialUserGroup, GetGroupId()); });
  if (!byHand.empty()) {
    auto index = size_t(store.GetInt(kSpecialKey, 0));
    if (index >= byHand.size()) index = 0;
    store.SetInt(kSpecialKey, int64_t(index) + 1);
    cfg.NormalLayout = *byHand[index];
    auto easier = layout_.Find(&TMatch::Layout::Id, cfg.NormalLayout.SpecialEasierLayoutId);
    cfg.easyerLayout = easier ? *easier : cfg.NormalLayout;
    difficulty = cfg.NormalLayout.DifficultyMark;
  } else {
    static const TMatch::LayoutGroupDesign plain{100, 1, 0, 0, 0};
    auto group = layoutGroupDesign_.Find(&TMatch::LayoutGroupDesign::LevelUserGroup, GetGroupId());
    if (!group) group = layoutGroupDesign_.Find(&TMatch::LayoutGroupDesign::LevelUserGroup, 100);
    auto target = targetDesign_.Find(&TMatch::TargetDesign::Difficulty, difficulty);
    LayoutMaker({band, group ? *group : plain, target ? target->FirstTargetLayer : std::vector<int32_t>(), ItemList(),
                 difficulty},
                cfg)
        .Make();
  }
  store.SetInt(kLastDifficultyKey, difficulty);
  store.SetText(key, ToJson(cfg));
  return dynamicCfgs_[levelId] = std::move(cfg);
}

void TMatchConfigManager::DeleteDynamicCfgCache(int levelId) { Preferences::Get().Delete(Format(kCacheKey, levelId)); }
