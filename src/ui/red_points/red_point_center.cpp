/*
 * Keeps a tree of badge values and sends a RedPointEvent when one changes. Set() changes a badge
 * without children and then adds up the badges above it again. A RedPointController looks up its
 * badge by key, listens for events with the index of that badge, and shows or hides its node. The
 * tree is built on first use and keeps its shape from then on.
 */
#include "ui/red_points/red_point_center.h"

#include "core/event_dispatcher.h"
#include "engine/data/text.h"
#include "engine/object/log.h"

using namespace engine;

GAME_COMPONENT(RedPointController);

namespace {

constexpr int32_t kFirstIndex = 100;  // lower ones are for badges that other code counts

constexpr const char* kKeys[] = {"menu",  "menu.dailybonus", "menu.fbfriends", "menu.set", "menu.set.contact_us",
                                 "store", "storeNewChef",    "cookingFund"};

void NotifyChange(int32_t index, int32_t value) {
  RedPointEvent event;
  event.Index = index;
  event.Value = value;
  EventDispatcher::Instance().DispatchEvent(event);
}

}  // namespace

// Builds the tree on the first call. Entries of a std::map don't move, so the pointers between
// points, and those that FindKey() returns, stay valid. Indices follow the sorted keys:
// "cookingFund" gets 100, "menu" 101, "menu.dailybonus" 102.
std::map<std::string, RedPointCenter::Point, std::less<>>& RedPointCenter::Points() {
  if (!redPointCfgs_.empty()) return redPointCfgs_;
  for (auto* key : kKeys) redPointCfgs_.try_emplace(key);
  int32_t index = kFirstIndex;
  for (auto& [key, point] : redPointCfgs_) {
    point.Index = index++;
    // The parent is the badge with the longest key that, followed by a dot, begins this one.
    std::string_view above = key;
    // For "menu.set.contact_us" the first cut gives "menu.set", which exists, and the search ends.
    // A key without a dot has no parent.
    while (!point.Parent && above.rfind('.') != above.npos) {
      above = above.substr(0, above.rfind('.'));
      if (auto at = redPointCfgs_.find(above); at != redPointCfgs_.end()) point.Parent = &at->second;
    }
    if (point.Parent) point.Parent->Children.push_back(&point);
  }
  return redPointCfgs_;
}
const RedPointCenter::Point* RedPointCenter::FindKey(std::string_view key) {
  auto at = Points().find(key);
  return at == Points().end() ? nullptr : &at->second;
}
int32_t RedPointCenter::Get(std::string_view key) {
  auto* point = FindKey(key);
  return point ? point->Value : 0;
}

void RedPointCenter::Set(std::string_view key, int32_t value) {
  auto at = Points().find(key);
  if (at == Points().end()) return LogFault(std::string("there is no badge ").append(key));
  Point* point = &at->second;
  if (!point->Children.empty())
    return LogFault(std::string("only badges without children can be set, not ").append(key));
  if (point->Value == value) return;
  point->Value = value;
  // The value is stored at once, but the event of this badge waits for the end of the frame, while
  // those of the badges above go out right here.
  NotifyAtFramesEnd(point->Index, value).Detach();
  while ((point = point->Parent)) {
    int32_t now = 0;
    for (Point* child : point->Children) now += child->Value;
    // If a sum stays the same, nothing further up can change either.
    if (now == point->Value) return;
    point->Value = now;
    NotifyChange(point->Index, now);
  }
}
Task<> RedPointCenter::NotifyAtFramesEnd(int32_t index, int32_t value) {
  co_await EndOfFrame{};
  NotifyChange(index, value);
}

void RedPointController::SetData(std::string key, Ref<Label> text) {
  RedPointKey = std::move(key);
  NumText = text;
}
// A screen is drawn once before OnStarted, so a badge of a template must be right already here.
void RedPointController::OnEnabled() {
  // Once the badge is found this returns early, so the component starts listening only once,
  // however often it is enabled.
  if (cfg_ || !(cfg_ = RedPointCenter::Instance().FindKey(*RedPointKey))) return;
  EventDispatcher::Instance().Listen(this, &RedPointController::OnRedPoint);
  Show();
}
void RedPointController::OnStarted() {
  OnEnabled();  // in case SetData() has only now named the badge
  if (!cfg_) node()->SetActive(false);
}
void RedPointController::OnRedPoint(const RedPointEvent& event) {
  // cfg_ can't be null here, because listening starts only after the badge was found.
  if (event.Index == cfg_->Index) Show();
}
// Reads the value from the badge and not from the event, since a delayed event may carry an older
// one.
void RedPointController::Show() {
  if (cfg_->Value > 0 && *NumText) (*NumText)->SetText(std::to_string(cfg_->Value));
  node()->SetActive(cfg_->Value > 0);
}
