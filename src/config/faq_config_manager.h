#pragma once
#include <map>
#include <string>
#include <vector>
#include "config/rows/texts.h"
#include "config/table.h"
#include "core/manager.h"
#include "engine/object/task.h"

// Questions and answers of the help desk. The server can replace the built-in ones.
class FAQConfigManager : public Manager<FAQConfigManager> {
 public:
  void InitConfigs();  // called once, at launch

  // In the current language or, if that text is missing, in English. Empty if there is no such entry.
  std::string GetQuestion(int id) const;
  std::string GetAnswer(int id) const;
  std::vector<RowRef<ContactUsFaqConfig>> GetQuestions(int id) const;  // the follow-up questions of an entry
  int32_t GetSuccessor(int id) const;  // the entry that follows once support has received the question; 0: none
  bool IsFaqAnswer(std::string_view content) const;

 private:
  struct Entries {
    std::map<int32_t, ContactUsFaqConfig> faq;
    std::map<std::string, ContactUsI18nConfig, std::less<>> i18n;
  };
  engine::Task<> AskServer();
  bool Fill(std::string json);  // returns false and changes nothing if the JSON can't be used
  std::string Text(std::string_view key) const;

  Entries entries_;
  std::vector<Entries> earlier_;  // replaced entries, kept because their rows may still be in use
};
