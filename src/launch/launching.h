#pragma once
#include "engine/object/task.h"

// The texts and questions that are read before anything asks for them; all other tables wait until somebody does. Who
// plays without a launch, as tests and benchmarks, calls it instead.
void ReadStartTables();

// The way from the app's start to the login: consent, resources, settings, services. Meanwhile a bar shows how far it
// is; when that is full, the login begins. Whatever fails on the way, the player may try again.
class Launching : public engine::Object {
 public:
  Launching();
  void Update();  // once a frame: the bar creeps towards its goal
  void Restart();
  static void Retry();  // what the player lost for want of a network: the launch, or else the login
  float ToProgress() const { return toProgress_; }  // 0 to 100

 private:
  engine::Task<> Run();
  engine::Task<bool> Steps();  // false: a download failed, and the player knows
  engine::Task<> FirstRunAppCheckAsync();
  engine::Task<bool> ResVersionUpdateAsync();
  void OnPrivacyAccepted();
  void OnPrivacyRefused();

  engine::RunningTask running_;
  float toProgress_ = 0, progress_ = 0;  // where the bar goes, where it is
};
