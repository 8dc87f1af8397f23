#pragma once
#include "engine/object/completion.h"

// Reads the tables of texts and help questions in advance. All other tables are read on first use. Programs without a
// launch, such as tests and benchmarks, call this themselves.
void ReadStartTables();

// Leads from the app's start to the login: consent, resources, settings, services. A bar shows the progress, and the
// login begins when it is full. If something fails on the way, the player can try again.
class Launching : public engine::Object {
 public:
  Launching();
  void Update();  // called once a frame: moves the bar towards its goal
  void Restart();
  static void Retry();  // after a network error: starts the launch again or, later, the login
  float ToProgress() const { return toProgress_; }  // 0 to 100

 private:
  engine::Task<> Run();
  engine::Task<bool> Steps();  // false: a download failed, and the player was told
  engine::Task<> FirstRunAppCheckAsync();
  engine::Task<> FetchValues(engine::Completion<bool> copied);
  engine::Task<bool> ResVersionUpdateAsync();
  void OnPrivacyAccepted();
  void OnPrivacyRefused();

  engine::RunningTask running_;
  float toProgress_ = 0, progress_ = 0;  // where the bar is going; where it is
};
