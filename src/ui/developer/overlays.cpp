#include "ui/developer/overlays.h"

#include <algorithm>

#include "assets/resources_manager.h"
#include "core/debug_util.h"
#include "core/device/native_bridge.h"
#include "core/services/account_service.h"
#include "core/text/enum_name.h"
#include "engine/data/text.h"
#include "engine/object/loop.h"
#include "engine/ui/layout.h"
#include "net/api_manager.h"
#include "net/network_system.h"
#include "storage/common.h"
#include "storage/storage_manager.h"
#include "ui/ui_root.h"
#include "ui/view_system.h"

using namespace engine;

GAME_COMPONENT(FpsButton);
GAME_COMPONENT(DebugProfilePanel);
GAME_COMPONENT(ShowNetwork);
GAME_COMPONENT(CanvasRebuiltMonitor);

void FpsButton::OnStarted() {
  BindTo(node());
  UIRoot::Instance().FpsButtonController = this;
}
void FpsButton::OnTap() {
  auto& root = UIRoot::Instance();
  root.CloseFPS = !root.CloseFPS;
  text_->SetText("FPS");
}
void FpsButton::OnFrame(float) {
  ++frames_;
  const double now = Time().realNow;
  if (now - since_ < 0.5) return;
  if (!UIRoot::Instance().CloseFPS) text_->SetText(Format("{0}", int32_t(frames_ / (now - since_) + 0.5)));
  frames_ = 0;
  since_ = now;
}

void DebugProfilePanel::OnToggle() {
  enableShow_ = !enableShow_;
  network_->SetActive(enableShow_);
}
void DebugProfilePanel::OnGm() {
  if (enableShow_) OnToggle();  // it would cover the window
  for (auto* kind : AllViewKinds())
    if (kind->name == "UIDebugPopup") UIViewSystem::Instance()->Open(*kind, nullptr);
}

void ShowNetwork::OnFrame(float delta) {
  timer_ += delta;
  if (timer_ <= 0.5f) return;
  timer_ = 0;
  auto label = node()->Get<Label>();
  if (!label) return;
  auto said = [](std::string (*by)()) { return by ? by() : std::string(); };
  auto session = [](ESessionType type) {
    auto network = NetworkSystem::Instance();
    auto found = network ? network->GetSession(type) : nullptr;
    return found ? found->ToString() : std::string();
  };
  auto& storage = StorageManager::Instance();
  std::string text = Format("PlayerId:{0} Network:{1} Login:{2}\n", *GetStorage<StorageCommon>().playerId,
                            APIManager::Instance().HasNetwork(), EnumName(Account::Get().Status()));
  text += Format("LocalVer:{0} RemoteAck:{1} RemoteLocal:{2}\n\n", storage.LocalVersion(), storage.RemoteVersionACK(),
                 storage.RemoteVersionSYN());
  text += Format("Version:{0}({1})\n", TavikNativeBridge::GetVersionName(), TavikNativeBridge::GetVersionCode());
  text += "已拥有商品:" + said(OwnedProducts) + "\n激励广告:" + said(RewardedAds) +
          "\n插屏广告:" + said(InterstitialAds) +
          "\n图集精度:" + (ResourcesManager::Instance().IsSdVariant() ? "低" : "高");
  text += "\n匹配服:" + session(ESessionType::EST_C2Match) + "\n战斗服:" + session(ESessionType::EST_C2Fight) + "\n";
  label->SetText(text);
}

void CanvasRebuiltMonitor::OnAfterFrame(float) {
  if (!ENABLE) return;
  for (auto& waiting : LayoutGroup::Waiting()) DebugUtil::Log("{0}引起网格重建", waiting->Name());
}
