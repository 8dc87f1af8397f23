#include "tests/play/nap.h"

#include <cmath>
#include <optional>

#include "engine/data/text.h"
#include "engine/ui/text_input.h"
#include "engine/ui/touch.h"
#include "lobby/guide/guide_view.h"
#include "modes/match/level/match.h"
#include "modes/screw/play/screw_level.h"
#include "pvp/duel/duel.h"
#include "tests/scripted_platform.h"
#include "ui/bubbles/bubbles.h"
#include "ui/notices/fly_notice.h"
#include "ui/view_system.h"
#include "ui/widgets/normal_layer_block.h"

using namespace engine;

namespace {

constexpr int64_t kNap = 1000;  // ms
constexpr double kMoment = 0.1;

// All of these come and go by themselves over the player's page.
bool IsOver(const UIView& view) {
  return &view.Kind() == &kViewKind<NormalLayerBlock> || &view.Kind() == &kViewKind<GuideView> ||
         dynamic_cast<const BasicBubbleView*>(&view) || dynamic_cast<const FlyNoticeView*>(&view);
}
void AddParts(const UIView& view, std::string& shown) {
  const auto node = view.SceneObject();
  if (!node || !node->Active() || IsOver(view)) return;
  shown.append(view.Kind().name) += ' ';
  for (auto& part : view.ChildViews()) AddParts(*part, shown);
}
std::string Page() {
  std::string shown;
  for (auto& view : UIViewSystem::Instance()->OpenViews()) AddParts(*view, shown);
  return shown;
}
std::string Written(const Player& player) {
  std::string text;
  std::vector<Ref<TextInput>> fields;
  player.Root()->CollectBelow(fields, false);
  for (auto& field : fields) text += field->Text() + "|";
  return text;
}
std::optional<float> ClockOfLevel() {
  if (auto match = Match::Current()) return match->Data()->LastTimes;
  if (auto screws = ScrewLevel::Current()) return screws->SecondsLeft();
  return {};
}
bool ClockRuns() {
  const auto match = Match::Current();
  const auto screws = ScrewLevel::Current();
  return (match && match->ClockRuns()) || (screws && screws->ClockRuns());
}

}  // namespace

std::string ChangedByANap(Player& player) {
  const std::string first = Page();
  player.Play(double(kNap) / 1000);
  const std::string page = Page(), written = Written(player);
  // The page changes by itself, so it can't be compared.
  if (page != first || TouchLock::Locked() || UIViewSystem::Instance()->Get<NormalLayerBlock>()) return "";
  const bool runs = ClockRuns();
  const auto clock = ClockOfLevel();
  const auto duel = Duel::Current();
  const int32_t left = duel ? duel->LeftSeconds() : 0;

  static_cast<ScriptedPlatform&>(Platform::Get()).Sleep(kNap);
  player.Play(kMoment);

  const std::string now = Page();
  const bool pauses = clock && now.starts_with(page) && now.find("Pause", page.size()) != now.npos;
  if (now != page && !pauses) return Format("the page was {0}and is {1}", page, now);
  if (runs && !pauses) return "the level goes on without a pause window";
  if (clock && std::abs(*ClockOfLevel() - *clock) > 2 * kMoment) return "the level's clock has gone on";
  if (duel && left > 1 && duel->LeftSeconds() >= left) return "the duel's clock has stood still";
  if (const std::string text = Written(player); text != written)
    return Format("{0} was written, now {1}", written, text);
  return "";
}
