#include "config/localization_manager.h"
#include "core/event_dispatcher.h"
#include "core/events/activity.h"
#include "core/services/season_pass_service.h"
#include "core/services/server_time_service.h"
#include "economy/purchase/iap_controller.h"
#include "economy/shop/price.h"
#include "economy/shop/shop_popups.h"
#include "engine/data/text.h"
#include "liveops/framework/event_entry.h"
#include "liveops/passes/season_pass/pass_view.h"
#include "lobby/guide/guide_sub_system.h"
#include "lobby/lobby_entries.h"
#include "modes/match/level_lists.h"
#include "ui/notices/help_popup.h"
#include "ui/view_system.h"

using namespace engine;

namespace {

// The season's button in the lobby. After the end, it stays for players who took part.
class GoldenPassGateView : public EventEntry {
 public:
  static constexpr const char *kRole = "GateView", *kFile = "";
  void OnViewOpen(ViewParam param) override {
    EventEntry::OnViewOpen(std::move(param));
    for (auto* event :
         {EventName::BuyGoldenPassSuccess, EventName::GoldenPassBuyNodeSuccess, EventName::ClaimedGoldenPassReward})
      RefreshOn(event);
  }

 protected:
  const PassCopy& Copy() const { return CopyOf<PassCopy>(*this); }
  GoldenPassActivityModel& Pass() const { return PassOf(Copy()); }
  LiveEvent& Event() override { return Pass(); }
  std::string Icon() const override { return Copy().Emblem(); }
  bool Shown() override { return Pass().IsOpen() || (Pass().InReward() && Pass().TookPart()); }
  LobbyFace Face() override {
    const bool claim = Pass().IsHaveRewardClaim();
    return WithTime({.text = Pass().IsOpen() ? "" : LocalizationManager::Instance().GetLocalizedString("UI_bp_end"),
                     .claim = claim,
                     .part = claim ? 1 : Pass().Ladder().Part(Pass().Record()->collectPoint)});
  }
  int32_t TakeGained() override { return Pass().TakeGained(); }
  void OnAppear() override {
    // The lesson is about the new season, whose button may appear beside that of the previous one.
    if (Pass().IsOpen())
      GuideSubSystem::Instance()->RegisterTarget(GuideTargetType::GoldenPassGateView, SceneObject(), "1");
    EventDispatcher::Instance().DispatchEvent(EventName::GoldenPassGuideGateShow);
  }
  void OnTap() override {
    OpenPassMain(Copy());
    GuideSubSystem::Instance()->FinishCurrent(GuideTargetType::GoldenPassGateView);
  }
};

class GoldenPassHelpPopup : public HelpPopup {
 public:
  static constexpr const char *kRole = "HelpPopup", *kFile = "UIGoldenPassHelp";
  void OnViewOpen(ViewParam param) override {
    HelpPopup::OnViewOpen(std::move(param));
    NameSeason(*this);
  }
};

// Base class of the running season's offers on other screens.
class PassOfferView : public UIView {
 public:
  void OnViewOpen(ViewParam param) override {
    UIView::OnViewOpen(param);
    if (auto own = std::dynamic_pointer_cast<LevelPanelParam>(param)) reason_ = own->reason;
    auto& pass = SeasonPass::Get();
    emblem_->SetSprite("UIIconAllAtlas/" + pass.GetAddRewardData().iconName);
    ShowPrice(price_, pass.GetBuyShopId());
    lives_->SetText(std::to_string(pass.GetEnergyMax()));
  }

 protected:
  virtual void OnBuy() = 0;
  LevelStop reason_ = LevelStop::None;  // why the level has stopped

 private:
  Bound<Button> buy_{this, "BuyButton", &PassOfferView::OnBuy};
  Bound<Label> price_{this, "BuyButton/Text"};
  Bound<Image> emblem_{this, "Emblem"};
  Bound<Label> lives_{this, "Lives/Text"};
};
class ReviveGoldenPassView : public PassOfferView {
 public:
  static constexpr Address<ReviveGoldenPassView> kAddress{"Activities/GoldenPass/UIReviveGoldPass"};
  void OnViewOpen(ViewParam param) override {
    PassOfferView::OnViewOpen(std::move(param));
    text_->SetKey(reason_ == LevelStop::Time ? "&key.UI_special_offer_freetime" : "&key.UI_special_offer_freebroom");
    EventDispatcher::Instance().AddEventListener(EventName::BuyGoldenPassSuccess, this, &ReviveGoldenPassView::OnSold);
    IAPController::Instance()->DeliverIn(
        *this, [](const Shop& sold) { return sold.ShopType == int32_t(IAPShopType::GoldenPass); });
  }

 protected:
  void OnBuy() override {
    auto& pass = SeasonPass::Get();
    pass.SetLastReviveShowTime(std::to_string(ServerTime::Get().NowMs()));
    pass.ShowBuyPopup(reason_ == LevelStop::Time ? SeasonPassService::Source::TimeOut
                                                 : SeasonPassService::Source::BarFull);
  }

 private:
  void OnSold() { SceneObject()->SetActive(false); }  // the player continues for free
  Bound<Label> text_{this, "Text"};
};
class ShopGoldenPassItemView : public PassOfferView {
 public:
  static constexpr Address<ShopGoldenPassItemView> kAddress{"Activities/GoldenPass/UIShopGoldPass"};
  void OnViewUpdate(float delta) override {
    PassOfferView::OnViewUpdate(delta);
    if (!SeasonPass::Get().IsShopShow()) SceneObject()->SetActive(false);  // bought, or over
  }

 protected:
  void OnBuy() override { SeasonPass::Get().ShowBuyPopup(SeasonPassService::Source::Shop); }
};
GAME_VIEW(ReviveGoldenPassView);
GAME_VIEW(ShopGoldenPassItemView);

const bool joined = [] {
  for (auto& copy : kPassCopies)
    RegisterLobbyEntry({copy.number == 2 ? "ButtonGoldenPassHalloween" : copy.Named("ButtonGoldenPass"),
                        &CopyView<GoldenPassGateView>(copy)});
  RegisterCopyViews<GoldenPassHelpPopup>(kPassCopies);
  RegisterLevelPanel({"GoldenPass", LevelMoment::Revive, [] { return SeasonPass::Get().ReviveCanShow(); },
                      kViewKind<ReviveGoldenPassView>});
  RegisterShopEntry({"GoldenPass", &kViewKind<ShopGoldenPassItemView>,
                     [] { return SeasonPass::Get().IsShopShow() ? std::make_shared<UIViewParam>() : nullptr; }});
  return true;
}();

}  // namespace

void NameSeason(const UIView& window) {
  for (auto* title : {"Root/TitleText", "Root/Title"})
    if (auto node = window.SceneObject()->Find(title))
      node->Get<Label>()->SetKey(Format("&key.UI_{0}_title", CopyOf<PassCopy>(window).theme));
}
std::string PassText(const PassCopy& copy, std::string_view name, std::string_view common) {
  const std::string own = Format("UI_{0}_{1}", copy.theme, name);
  return Texts::Get().Get(own) == own ? std::string(common) : "&key." + own;
}
void OpenPassHelp(const PassCopy& copy) { UIViewSystem::Instance()->Open(CopyView<GoldenPassHelpPopup>(copy)); }
