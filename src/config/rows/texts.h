#pragma once
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

// Texts, and the help desk's questions.

// Configs/LocaleConfig/locale_<code>
struct LocaleItemConfig {
  std::string Key;    // without the &key. in front
  std::string Value;  // %s is replaced by a value, %{key} by another text
};

// A text that is added at runtime and takes precedence over the tables.
struct AddedI18nConfig {
  std::string Key;
  std::string En;
  std::string De;
  std::string Fr;
  std::string Kr;
  std::string Jp;
  std::string Pt;
  std::string Es;
  std::string It;
  std::string Id;
  std::string Ru;
  std::string Vi;
  std::string Tr;
  std::string Th;
  std::string Nl;
  std::string Zh;
  std::string Zht;

  const std::string& GetI18nString(std::string_view code) const;  // English for a code without a column
};

// Configs/FAQ/faq / faq
struct ContactUsFaqConfig {
  int32_t Id = 0;
  std::vector<int32_t> AndroidQuestionList;  // follow-up questions
  std::vector<int32_t> IosQuestionList;      // unused
  std::string Question;                      // text key
  std::string Answer;                        // text key
  int32_t YN = 0;                            // unused
  int32_t Successor = 0;                     // entry that follows once support has received the question, 0: none
  int32_t SuccessorY = 0;                    // unused
  int32_t SuccessorN = 0;                    // unused
};

// Configs/FAQ/faq / i18n
struct ContactUsI18nConfig {
  std::string Key;
  std::string Zh;
  std::string En;
  std::string De;
  std::string Fr;
  std::string Kr;
  std::string Jp;
  std::string Zht;
  std::string Pt;
  std::string Es;
  std::string Ru;
  std::string It;
  std::string Nl;
  std::string Tr;
  std::string Id;
  std::string Th;
  std::string Vi;
  std::string Sv;
};
