#include "launch/account/choose_progress.h"

#include <algorithm>
#include <cmath>
#include <iterator>

#include "config/localization_manager.h"
#include "core/services/analytics_service.h"
#include "core/utils.h"
#include "engine/data/document.h"
#include "engine/data/numbers.h"
#include "engine/data/text.h"
#include "storage/storage_manager.h"
#include "ui/notices/waiting_view.h"
#include "ui/view_system.h"

using namespace engine;

GAME_VIEW(ChooseProgressController);
GAME_VIEW(UiChooseTipController);

ChooseProgressData::ChooseProgressData(const std::string& json) {
  Document save;
  if (!Document::Parse(json, save)) return;
  Time = save["StorageCommon"]["updatedAt"].Number();
  Level = int32_t(save["StorageTMatch"]["mainLevel"].Integer());
  ScrewLevel = int32_t(save["StorageScrew"]["mainLevel"].Integer());
  IsMixGame = ScrewLevel > 0;  // the level is 0 until the player has won a screw level
  auto& coins = save["StorageCurrency"]["userResourceDic"]["201"];  // stored in two parts
  CoinNum = ToInteger<int32_t>(std::nearbyint(float(coins["_vc0"].Number()) * 8 + float(coins["_vc1"].Number())));
}

ViewParam ChooseProgressController::Sample() {
  auto param = std::make_shared<UIChooseProgressViewParam>();
  param->profile.json =
      R"({"StorageCommon":{"updatedAt":1780000000000},"StorageTMatch":{"mainLevel":128},"StorageScrew":{"mainLevel":31},
          "StorageCurrency":{"userResourceDic":{"201":{"_vc0":310,"_vc1":4}}}})";
  return param;
}
void ChooseProgressController::Open(const StorageProfile& serverProfile) {
  auto param = std::make_shared<UIChooseProgressViewParam>();
  param->profile = serverProfile;
  UIViewSystem::Instance()->Open<ChooseProgressController>(param);
}

int ChooseProgressController::WhichDataBest(const ChooseProgressData& local, const ChooseProgressData& server) {
  if (!local.IsMixGame && !server.IsMixGame) return local.Level > server.Level ? 1 : local.Level < server.Level ? 3 : 0;
  if (local.Level == server.Level && local.ScrewLevel == server.ScrewLevel) return 0;
  const int32_t levels[] = {local.Level, local.ScrewLevel, server.Level, server.ScrewLevel};
  return int(std::max_element(std::begin(levels), std::end(levels)) - levels) + 1;
}

void ChooseProgressController::OnViewOpen(ViewParam param) {
  UIPopup::OnViewOpen(param);
  IsOpenWindow = true;
  WaittingView::Close();
  if (auto given = std::dynamic_pointer_cast<UIChooseProgressViewParam>(param)) serverProfile_ = given->profile;
  const ChooseProgressData local(StorageManager::Instance().ToJson()), server(serverProfile_.json);
  const bool mix = local.IsMixGame || server.IsMixGame;
  const int best = WhichDataBest(local, server);
  ShowSide("Root/Progress2/", local, mix, best == 1, best == 2);
  ShowSide("Root/Progress1/", server, mix, best == 3, best == 4);
  SceneObject()
      ->Find<Label>("Root/Progress1/Time")
      ->SetText(LocalizationManager::Instance().GetLocalizedString("UI_choose_progress_last") + "\n" +
                Utils::GetTimeStampDateString(server.Time, "yyyy-MM-dd HH:mm:ss"));
}
void ChooseProgressController::ShowSide(const char* side, const ChooseProgressData& data, bool mix, bool level,
                                        bool screws) {
  auto at = [&](const char* path) { return SceneObject()->Find(std::string(side) + path); };
  auto number = [&](const char* path, int32_t n) { at(path)->Get<Label>()->SetText(std::to_string(n)); };
  at("cellGroup/RewardCell/Text")->Get<Label>()->SetText(Format("{0:N0}", data.CoinNum));
  number("cellGroup/LevelTMCell/Level", data.Level);
  number("cellGroup/LevelScrewCell/Level", data.ScrewLevel);
  at("cellGroup/LevelScrewCell")->SetActive(mix);
  at("cellGroup/LevelTMCell/TagGroup")->SetActive(level);
  at("cellGroup/LevelScrewCell/TagGroup")->SetActive(screws);
  at("ButtonGreen")->SetActive(level || screws);
  at("Button")->SetActive(!level && !screws);
}
void ChooseProgressController::Confirm(bool useServer) {
  auto data = std::make_shared<UiChooseTipController::Data>();
  data->serverProfile = serverProfile_;
  data->useServer = useServer;
  UIViewSystem::Instance()->Open<UiChooseTipController>(data);
}
Task<> ChooseProgressController::OnViewClose() {
  IsOpenWindow = false;
  StorageManager::Instance().PutOffConflict();  // in case it was closed without a choice, with all other screens
  co_await UIPopup::OnViewClose();
}

void UiChooseTipController::OnViewOpen(ViewParam param) {
  UIPopup::OnViewOpen(param);
  data_ = std::dynamic_pointer_cast<Data>(param);
  input_->Changed.Add({this, &UiChooseTipController::OnTextFieldTextChanged});
  OnTextFieldTextChanged("");
}
void UiChooseTipController::OnTextFieldTextChanged(const std::string& text) {
  confirm_->node()->SetActive(text == ConfirmString);
  grey_->SetActive(text != ConfirmString);
}
void UiChooseTipController::OnConfirmButtonClick() {
  if (!data_ || input_->Text() != ConfirmString) return;
  BiUtil::SendGameEvent(BiUtil::GameEventChooseProfileSelect, data_->useServer ? "server" : "client");
  // This fails if the server's save can't be read: the choice stays open, and the device keeps its own save.
  const bool resolved = StorageManager::Instance().ResolveProfileConfict(data_->serverProfile, data_->useServer);
  DoViewClose();
  if (resolved) UIViewSystem::Instance()->Close<ChooseProgressController>();
}
