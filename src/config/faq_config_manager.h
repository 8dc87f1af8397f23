#pragma once
#include <map>
#include <string>
#include <vector>
#include "config/rows/texts.h"
#include "config/table.h"
#include "core/manager.h"
#include "engine/object/task.h"

// Questions and answers of the help desk. Those that the game brings along give way to the server's.
class FAQConfigManager : public Manager<FAQConfigManager> {
 public:
  void InitConfigs();  // once, at the launch

  // In the current language, else in English; empty when there is no such entry.
  std::string GetQuestion(int id) const;
  std::string GetAnswer(int id) const;
  std::vector<RowRef<ContactUsFaqConfig>> GetQuestions(int id) const;  // what can be asked next
  int32_t GetSuccessor(int id) const;  // the entry that follows once the support knows of the question; 0: none
  bool IsFaqAnswer(std::string_view content) const;

 private:
  struct Entries {
    std::map<int32_t, ContactUsFaqConfig> faq;
    std::map<std::string, ContactUsI18nConfig, std::less<>> i18n;
  };
  engine::Task<> AskServer();
  bool Fill(std::string json);  // false: it can't be used, all stays as it is
  std::string Text(std::string_view key) const;

  Entries entries_;
  std::vector<Entries> earlier_;  // rows of theirs may be in use
};
