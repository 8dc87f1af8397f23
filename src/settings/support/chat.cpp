#include "settings/support/chat.h"

#include <algorithm>

#include "config/faq_config_manager.h"
#include "core/join_lobby.h"
#include "core/settings/configuration_controller.h"
#include "core/utils.h"
#include "engine/data/text.h"
#include "engine/object/guard.h"
#include "engine/platform/platform.h"
#include "engine/scene/template.h"
#include "items/avatar_model.h"
#include "net/protocol/user_complain.pb.h"
#include "progress/home_param.h"
#include "settings/mail/mail_back.h"
#include "settings/support/contact_us_model.h"
#include "storage/common.h"
#include "storage/device_id.h"
#include "storage/storage_manager.h"
#include "ui/fly/fly_system.h"
#include "ui/notices/notice.h"
#include "ui/notices/waiting_view.h"
#include "ui/red_points/red_point_center.h"
#include "ui/view_system.h"
#include "ui/widgets/head.h"

using namespace engine;

GAME_VIEW(ContactUsController);

namespace {

constexpr const char* kMine = "Prefabs/UI/UIContactUs/ContactUsItem2";
constexpr const char* kReply = "Prefabs/UI/UIContactUs/ContactUsItem";
constexpr const char* kQuestion = "Prefabs/UI/UIContactUs/ContactUsCell";
constexpr int32_t kGreeting = 0;
constexpr float kWidestText = 560, kLeastText = 250, kTextEdges = 60;
constexpr float kLongestLoad = 10, kLongestSend = 30;

auto& Support() { return Vantor::ContactUsModel::Instance(); }

// Fetches the messages after the login, so that the badge is correct before the player opens the chat.
const bool fetched = JoinLobby({.name = "Support", .onReturnHome = [](const FsmParamDecoration& from) {
                                  if (from.FromStateType == FsmStateType::Login)
                                    Support().OnRequestMessageList().Detach();
                                  return false;
                                }});

// Less strict than CommonUtils::IsEmail, which refuses some addresses that the server has confirmed, such as
// "ann+games@toybox.example". With one of those, players could never send a message.
bool LooksLikeAddress(std::string_view text) {
  const size_t at = text.find('@');
  return at != text.npos && at > 0 && text.find('.', at) != text.npos;
}

size_t WordLength(std::string_view text, std::string_view also) {
  size_t length = 0;
  while (length < text.size() && (std::isalnum(uint8_t(text[length])) || also.find(text[length]) != also.npos))
    ++length;
  return length;
}
// Turns web addresses into links.
std::string WithLinks(std::string_view text) {
  std::string marked;
  while (!text.empty()) {
    const size_t at = std::min(text.find("http://"), text.find("https://"));
    marked += text.substr(0, at);
    if (at == text.npos) break;
    text.remove_prefix(at);
    const size_t scheme = text.find("//") + 2;
    size_t length = scheme + WordLength(text.substr(scheme), "_-.");
    while (text[length - 1] == '.') --length;  // the sentence ends there
    const bool host = text.substr(scheme, length - scheme).find('.') != text.npos;
    if (host && text.substr(length).starts_with('/')) length += WordLength(text.substr(length), "_-./?%&=");
    const std::string_view address = text.substr(0, length);
    marked += host ? Format("<a href={0}><color=blue.shade>{0}</color></a>", address) : std::string(address);
    text.remove_prefix(length);
  }
  return marked;
}
// Replies may contain placeholders for personal links that lead the player back to the game.
std::string ReplyText(std::string_view text) {
  constexpr std::string_view kRecall = "[DOWNLOAD_URL_OLD]", kReturn = "[GOTO_URL_OLD]";
  if (text.find(kRecall) == text.npos) return WithLinks(text);
  const std::string device = DeviceHelper::GetDeviceId();
  auto& settings = ConfigurationController::Instance();
  const std::string recall = settings.AddressOf(settings.RecallURL) +
                             Format("?network=Recall&deep_link=brimwell%3A%2F%2F{0}&campaign={1}&label={0}", device,
                                    std::to_string(*GetStorage<StorageCommon>().playerId));
  return Replace(Replace(text, kRecall, recall), kReturn, "brimwell://" + device);
}

}  // namespace

void ContactUsController::OnViewOpen(ViewParam param) {
  UIPopup::OnViewOpen(std::move(param));
  inputField_->limit = MaxInputLength;
  inputField_->allows = {this, [](char32_t c) { return c < 0x10000; }};
  inputField_->Changed.Add({this, &ContactUsController::OnChangeInputField});
  OnChangeInputField("");
  RefreshMail();
  MailBackController::Instance()->OnSubscriptStateChange.Add({this, &ContactUsController::RefreshMail});
  ReloadUI().Detach();
}

Task<> ContactUsController::ReloadUI() {
  WaittingView::Open(kLongestLoad);
  Guard waiting(&WaittingView::Close);
  if (!co_await Support().OnRequestMessageList()) co_return FlySystem::Instance().ShowTip(Vantor::WhyNoSupport());
  for (auto& message : Support().MessageList->messages()) {
    if (message.message_type() == wire::UserComplainMessage::REPLY) AddReply(message.message(), message.created_at());
    if (message.message_type() == wire::UserComplainMessage::COMPLAIN) AddMine(message.message(), message.created_at());
  }
  RedPointCenter::Instance().Set(RedPointCenter::ContactUsRedPointKey, 0);
  Support().IsShowRedTips() ? Support().UpdateLastReadReplyAt() : AnswerWith(kGreeting);
}

// --- messages

Ref<Node> ContactUsController::AddCell(const char* address, std::string_view text, uint64_t at) {
  auto cell = Instantiate(address, content_);
  auto bubble = cell->Find("Bubble");
  auto label = bubble->Find<Label>("Text");
  label->SetText(text);
  // The bubble is as wide as its text up to a maximum; longer texts wrap.
  label->wrap = false;
  label->Restyle();
  const float width = std::min(label->PreferredSize().x + 2, kWidestText);
  label->wrap = true;
  label->Restyle();
  bubble->Rectangle()->SetSize({std::max(width, kLeastText) + kTextEdges, 100});
  bubble->Find<Label>("TimeText")->SetText(Utils::GetTimeStampDateString(double(at), "yyyy-MM-dd HH:mm:ss"));
  GotoScrollviewEnd();
  return cell;
}
void ContactUsController::AddMine(std::string_view text, uint64_t at) {
  auto& looks = *AvatarModel::Instance();
  auto avatar = looks.UsingAvatar();
  auto frame = looks.UsingFrame();
  CommonUtils::UpdateAvatarShow(AddCell(kMine, text, at)->Find("Place/Head"), avatar ? avatar->Item_id : 0,
                                frame ? frame->Item_id : 0, looks.UsingBadgeItemId());
}
Ref<Node> ContactUsController::AddReply(std::string_view text, uint64_t at) {
  auto cell = AddCell(kReply, ReplyText(text), at);
  const bool robot = FAQConfigManager::Instance().IsFaqAnswer(text);
  cell->Find<Image>("HeadImage")
      ->SetSprite(robot ? "Common02Atlas/ui_contactUs_icon_service2" : "Common02Atlas/ui_contactUs_icon_service");
  return cell;
}
void ContactUsController::GotoScrollviewEnd() { scrollView_->SetNormalized({0, 0}); }

// --- common questions

void ContactUsController::AnswerWith(int32_t entry) {
  auto& faq = FAQConfigManager::Instance();
  auto bubble = AddReply(faq.GetAnswer(entry), Platform::Get().NowMs())->Find("Bubble");
  auto group = bubble->Find("ContactGroup");
  auto questions = faq.GetQuestions(entry);
  for (auto& question : questions) {
    auto button = Instantiate(kQuestion, group);
    button->Find<Label>("Text")->SetText(faq.GetQuestion(question->Id));
    button->Get<Button>()->Clicked.Add({this, [this, id = question->Id] { Ask(id); }});
  }
  group->SetActive(!questions.empty());
  if (!questions.empty()) bubble->Rectangle()->SetSize({kWidestText + kTextEdges, 100});
  questions_.push_back(group);
  GotoScrollviewEnd();
}
void ContactUsController::Ask(int32_t question) {
  for (auto& group : questions_)
    if (group) group->SetActive(false);
  AddMine(FAQConfigManager::Instance().GetQuestion(question), Platform::Get().NowMs());
  AnswerWith(question);
  ReportQuestion(question).Detach();
}
// The support may have another answer to add.
Task<> ContactUsController::ReportQuestion(int32_t question) {
  if (const int32_t successor = co_await Support().ReportQuestion(question)) AnswerWith(successor);
}

// --- what the player writes

void ContactUsController::RefreshMail() {
  const std::string address = Support().GetSubscribeEmailAddress();
  mailTxt_->SetText(address);
  mailTxtRoot_->SetActive(!address.empty());
  bindMailButton_->node()->SetActive(address.empty());
}
void ContactUsController::OnClickBindMail() { UIViewSystem::Instance()->Open("BindMailPopup"); }
void ContactUsController::OnChangeInputField(const std::string& text) {
  inputTextLengthText_->SetText(Format("{0}/{1}", Utf16Length(text), MaxInputLength));
  inputField_->node()->Get<ScrollView>()->SetNormalized({0, 0});
}
Task<> ContactUsController::Send() {
  const std::string text = inputField_->Text(), address = Support().GetSubscribeEmailAddress();
  if (text.empty() && sent_.Blocks()) co_return;
  if (text.empty()) co_return OpenNotice({.text = "&key.UI_contactus_panel_input_popup_text"});
  if (!address.empty() && !LooksLikeAddress(address))
    co_return OpenNotice({.text = "&key.UI_contactus_panel_email_err_text"});
  WaittingView::Open(kLongestSend);
  Guard waiting(&WaittingView::Close);
  const bool sent = co_await Support().SenMyMessage(address, text);
  waiting.Release();
  if (!sent) co_return OpenNotice({.text = "&key.UI_contactus_panel_send_err_text"});
  sent_.Restart();
  inputField_->SetText("");
  AddMine(text, Platform::Get().NowMs());
}
