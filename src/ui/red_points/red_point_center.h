#pragma once
#include <map>
#include <string>
#include "core/events.h"
#include "core/manager.h"
#include "engine/object/task.h"
#include "engine/ui/label.h"

// How many new things wait at a place. Index 3 alone stands for the teams, which count by themselves.
struct RedPointEvent : GameEvent<"RED_POINT"> {
  int32_t Index = 0;
  int32_t Value = 0;  // -1: something, without a number
};

// A place that may have a badge, by its dotted key: "menu.set" counts what is below it, "menu.set.contact_us" is set.
// Features add their own:   static const bool mail = RegisterRedPoint("menu.mail");
bool RegisterRedPoint(const char* key, bool sums = true);  // false: a place above counts only whether there is anything

class RedPointCenter : public Manager<RedPointCenter> {
 public:
  static constexpr const char* ContactUsRedPointKey = "menu.set.contact_us";
  static constexpr const char* DailyBonusRedPointKey = "menu.dailybonus";

  void Set(std::string_view key, int32_t value = 1);  // of a place without others below it
  int32_t Get(std::string_view key);                  // 0 for one that nobody knows

  struct Point {
    int32_t Index = 0, Value = 0;
    bool sums = true;
    Point* Parent = nullptr;
    std::vector<Point*> Children;
  };
  const Point* FindKey(std::string_view key);  // none when nobody knows it

 private:
  engine::Task<> TellAtFramesEnd(int32_t index, int32_t value);
  std::map<std::string, Point, std::less<>>& Points();
  std::map<std::string, Point, std::less<>> redPointCfgs_;
};

// Shows its own node while something waits at a place.
//   <Badge add="RedPointController" RedPointKey="menu.set" NumText="Text"/>
class RedPointController : public engine::Component {
 public:
  engine::Setting<std::string> RedPointKey;
  engine::Setting<engine::Ref<engine::Label>> NumText;                       // none: no number
  void SetData(std::string key, engine::Ref<engine::Label> text = nullptr);  // before it starts
  void OnStarted() override;

 private:
  void OnRedPoint(const RedPointEvent& event);
  void Show();
  const RedPointCenter::Point* cfg_ = nullptr;
};
