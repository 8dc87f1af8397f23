#pragma once
#include <map>
#include <string>
#include "core/events.h"
#include "core/manager.h"
#include "engine/object/task.h"
#include "engine/ui/label.h"

// The value of a badge has changed.
struct RedPointEvent : GameEvent<"RED_POINT"> {
  static constexpr int32_t kTeam = 3;  // the badge on the button of the team, which the team's own code counts
  int32_t Index = 0;
  int32_t Value = 0;  // -1: there is something, but no number
};

// The badges in the menu, by their dotted keys. Code sets the value of "menu.set.contact_us"; "menu.set" counts all
// that are below it.
class RedPointCenter : public Manager<RedPointCenter> {
 public:
  static constexpr const char* ContactUsRedPointKey = "menu.set.contact_us";
  static constexpr const char* DailyBonusRedPointKey = "menu.dailybonus";

  void Set(std::string_view key, int32_t value = 1);  // only for badges without others below them
  int32_t Get(std::string_view key);                  // 0 if there is no such badge

  struct Point {
    int32_t Index = 0, Value = 0;
    Point* Parent = nullptr;
    std::vector<Point*> Children;
  };
  const Point* FindKey(std::string_view key);  // null if there is no such badge

 private:
  engine::Task<> NotifyAtFramesEnd(int32_t index, int32_t value);
  std::map<std::string, Point, std::less<>>& Points();
  std::map<std::string, Point, std::less<>> redPointCfgs_;
};

// Shows its node only while the badge has a value.
//   <Badge add="RedPointController" RedPointKey="menu.set" NumText="Text"/>
class RedPointController : public engine::Component {
 public:
  engine::Setting<std::string> RedPointKey;
  engine::Setting<engine::Ref<engine::Label>> NumText;                       // null: without a number
  void SetData(std::string key, engine::Ref<engine::Label> text = nullptr);  // call this before it starts
  void OnEnabled() override;
  void OnStarted() override;

 private:
  void OnRedPoint(const RedPointEvent& event);
  void Show();
  const RedPointCenter::Point* cfg_ = nullptr;
};
