#include "lobby/home_steps.h"

#include <string>

#include "engine/object/log.h"

namespace {

struct Step {
  std::string_view name;
  bool (*run)(const FsmParamDecoration&) = nullptr;
};
constinit Step steps[] = {
    {"AccountDeletion"}, {"Support"},        {"Events"},       {"Mail"},
    {"Coupons"},         {"BeginnerRebate"}, {"OnlineTime"},   {"CheckPayment"},
    {"LevelFinished"},   {"BackFromTMatch"}, {"Interstitial"}, {"LatePayments"},
    {"SpecialLevel"},    {"HappyFood"},      {"Plot"},         {"PVP"},
};

}  // namespace

bool RegisterHomeStep(std::string_view name, bool (*run)(const FsmParamDecoration&)) {
  for (auto& step : steps)
    if (step.name == name) return step.run = run, true;
  return engine::LogFault("not in the list of steps at home: " + std::string(name)), false;
}
bool RunHomeSteps(const FsmParamDecoration& from) {
  bool taken = false;
  for (auto& step : steps)
    if (step.run && !taken) engine::Guarded(step.name, [&] { taken = step.run(from); });
  return taken;
}
