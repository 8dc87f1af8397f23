#include "launch/my_main.h"

#include <algorithm>

#include "assets/application_events.h"
#include "config/hub/modules.h"
#include "config/hub/modules/screw_open.h"
#include "core/composition.h"
#include "launch/back_key.h"
#include "launch/device_handlers.h"
#include "launch/launching.h"
#include "launch/quality.h"
#include "launch/sdk_events_handler.h"
#include "ui/notices/small_notices.h"
#include "ui/quality_mgr.h"
#include "ui/ui_root.h"
#include "ui/view_system.h"

using namespace engine;

namespace {
// An app without the screw puzzle has no lobby for it.
bool HasMixLobby() { return Main::Game() && Main::Game()->Fsm().Knows(FsmStateType::ScrewGame); }
}  // namespace

void MyGame::OnInit() {
  UIRoot::Instance();
  UIViewSystem::isMixGamePlayer = [] { return HasMixLobby() && ScrewOpenConfig::Model::Instance().IsOpenScrew(); };
  NetworkErrorView::Retry = &Launching::Retry;
  AddSubSystems(SubSystems());
  AddStates(Fsm());
  JoinHub();  // some of its modules are needed before the launch starts the hub
  Fsm().ChangeState(FsmStateType::Launch);
}

Own<Framework::Game> MyMain::createGame() {
  QualityMgr::MatchQuality();
  QualityManager::MatchQuality();
  node()->Add<SDKEventsHandler>();
  node()->Add<OrientationHandler>();
  node()->Add<ApplicationEventHandler>();
  node()->Add<NativeMessageHandler>();
  node()->Add<BackKeyHandler>();
  return New<MyGame>();
}
void StartGame() { Node::Make("Main")->Add<MyMain>(); }
