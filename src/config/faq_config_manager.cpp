#include "config/faq_config_manager.h"

#include "config/localization_manager.h"
#include "engine/object/log.h"
#include "engine/scene/asset.h"
#include "net/protocol/others.pb.h"
#include "net/server_config.h"

using namespace engine;

namespace {
constexpr const char* kAddress = "Configs/FAQ/faq";

const std::string& In(const ContactUsI18nConfig& text, std::string_view code) {
  using Column = std::string ContactUsI18nConfig::*;
  static const std::pair<std::string_view, Column> columns[] = {
      {"en", &ContactUsI18nConfig::En}, {"fr", &ContactUsI18nConfig::Fr},   {"de", &ContactUsI18nConfig::De},
      {"pt", &ContactUsI18nConfig::Pt}, {"jp", &ContactUsI18nConfig::Jp},   {"kr", &ContactUsI18nConfig::Kr},
      {"zh", &ContactUsI18nConfig::Zh}, {"zht", &ContactUsI18nConfig::Zht}, {"es", &ContactUsI18nConfig::Es},
      {"it", &ContactUsI18nConfig::It}, {"id", &ContactUsI18nConfig::Id},   {"ru", &ContactUsI18nConfig::Ru},
      {"vi", &ContactUsI18nConfig::Vi}, {"tr", &ContactUsI18nConfig::Tr},   {"th", &ContactUsI18nConfig::Th},
      {"nl", &ContactUsI18nConfig::Nl}, {"sv", &ContactUsI18nConfig::Sv}};
  for (auto& [name, column] : columns)
    if (name == code) return (text.*column).empty() ? text.En : text.*column;
  static const std::string none;
  return none;
}
}  // namespace

void FAQConfigManager::InitConfigs() {
  std::string json;
  if (!ReadAssetBytes("text", kAddress, json) || !Fill(std::move(json))) {
    LogFault("Load contactus config error!");
    return;
  }
  AskServer().Detach();
}
Task<> FAQConfigManager::AskServer() {
  const auto answer = co_await ServerConfig("config_faq");
  if (!answer) co_return;
  if (answer->config().json().empty())
    Log("config_faq 服务器配置为空！");
  else if (!Fill(answer->config().json()))
    Log("Load remote contactus config error!");
}

bool FAQConfigManager::Fill(std::string json) {
  JsonReader in(std::move(json));
  Entries read;
  std::string_view member;
  if (in.BeginObject())
    while (in.NextMember(member)) {
      if (member == "faq") {
        for (auto& row : ReadRows<ContactUsFaqConfig>(in)) read.faq.emplace(row.Id, std::move(row));
      } else if (member == "i18n") {
        for (auto& row : ReadRows<ContactUsI18nConfig>(in)) read.i18n.emplace(row.Key, std::move(row));
      } else {
        in.Skip();
      }
    }
  // Both parts are needed: questions without their texts would be shown as blanks.
  if (!in.Error().empty() || read.faq.empty() || read.i18n.empty()) return false;
  if (!entries_.faq.empty()) earlier_.push_back(std::move(entries_));
  entries_ = std::move(read);
  return true;
}

std::string FAQConfigManager::Text(std::string_view key) const {
  auto text = entries_.i18n.find(key);
  return text == entries_.i18n.end() ? "" : In(text->second, LocalizationManager::Instance().GetCurrentLocale());
}
std::string FAQConfigManager::GetQuestion(int id) const {
  auto entry = entries_.faq.find(id);
  return entry == entries_.faq.end() ? "" : Text(entry->second.Question);
}
std::string FAQConfigManager::GetAnswer(int id) const {
  auto entry = entries_.faq.find(id);
  return entry == entries_.faq.end() ? "" : Text(entry->second.Answer);
}
std::vector<RowRef<ContactUsFaqConfig>> FAQConfigManager::GetQuestions(int id) const {
  std::vector<RowRef<ContactUsFaqConfig>> questions;
  auto entry = entries_.faq.find(id);
  if (entry != entries_.faq.end())
    for (int32_t next : entry->second.AndroidQuestionList)
      if (auto known = entries_.faq.find(next); known != entries_.faq.end()) questions.push_back(&known->second);
  return questions;
}
int32_t FAQConfigManager::GetSuccessor(int id) const {
  auto entry = entries_.faq.find(id);
  return entry == entries_.faq.end() ? 0 : entry->second.Successor;
}
bool FAQConfigManager::IsFaqAnswer(std::string_view content) const {
  if (!content.empty())
    for (auto& [id, entry] : entries_.faq)
      if (Text(entry.Answer) == content) return true;
  return false;
}
