#include "ui/loading/loading_screen.h"

#include <algorithm>
#include <memory>
#include <string>
#include <vector>

#include "assets/resources_manager.h"
#include "config/filled_text.h"
#include "core/services/analytics_service.h"
#include "engine/draw/renderer.h"
#include "engine/draw/texture.h"
#include "engine/scene/template.h"
#include "storage/common.h"
#include "storage/storage_manager.h"
#include "ui/ui_root.h"
#include "ui/view_helpers.h"

using namespace engine;

namespace {

// Loads the pictures that every window uses and hands them to the renderer, while the player has to wait anyway.
void ReadAhead() {
  static auto* kept = new std::vector<std::shared_ptr<SpriteAtlas>>;
  kept->clear();
  auto& resources = ResourcesManager::Instance();
  auto keep = [](std::shared_ptr<SpriteAtlas> atlas) {
    if (!atlas) return;
    if (Renderer::IsOpen() && !atlas->All().empty()) atlas->All().front().texture->Bind();
    kept->push_back(std::move(atlas));
  };
  for (const char* name : {"Common01Atlas", "Common02Atlas", "UIIconAllAtlas"})
    resources.LoadResourceAsync<SpriteAtlas>(resources.GetExistingSpriteAtlasPath(name), {&resources, keep});
}
}  // namespace

void UILoadingController::Show(Callback<LoadingData()> progress) {
  if (shown_) Destroy(shown_->node());
  auto screen = Instantiate("Prefabs/UI/UILoading", UIRoot::Instance().mUILoadingRoot);
  if (!screen) return;
  screen->SetName("UILoading");
  shown_ = screen->Add<UILoadingController>();
  shown_->progressUpdater_ = std::move(progress);
  ReadAhead();
  BiUtil::SendGameEvent(BiUtil::GameEventLoadingStart);
}
void UILoadingController::SetStep(LoadingStep step) {
  if (!shown_) return;
  shown_->currentStep_ = step;
  shown_->slider_->SetValue(0);
  shown_->ShowProgress("");
}
void UILoadingController::Hide() {
  if (shown_) {
    shown_->node()->SetActive(false);  // hidden at once, because the next frame takes long
    Destroy(shown_->node());
  }
  shown_ = nullptr;
  BiUtil::SendGameEvent(BiUtil::GameEventLoadingFinish);
}

void UILoadingController::OnCreated() {
  BindTo(node());
  slider_->SetValue(0);
  ShowProgress("");
  userIdText_->SetText(GetStorage<StorageCommon>().playerId ? CommonUtils::UserIdText() : "");
}
void UILoadingController::OnFrame(float) {
  if (!progressUpdater_) return;
  auto data = progressUpdater_();
  float value = std::clamp(data.progress, slider_->Value(), 1.f);
  if (value == slider_->Value()) return;
  slider_->SetValue(value);
  ShowProgress(data.extraInfo);
}
void UILoadingController::ShowProgress(const std::string& extraInfo) {
  constexpr const char* kTexts[] = {"UI_loading_init", "UI_loading_upgrade", "UI_loading_load"};
  std::string percent = std::to_string(int(slider_->Value() * 100));
  std::string text = FilledText(kTexts[int(currentStep_)], percent);
  progressText_->SetText(extraInfo.empty() ? text : text + " " + extraInfo);
}
