/*
 * Builds one table of texts per language from the feature files that FindSources has collected.
 * English is read first and kept, because its keys decide the rows of every later table and its
 * values fill the gaps. The full tables join the localeconfig bundle, while those of the launch
 * are written straight below the target. Mistakes are added to the faults of the sources.
 */
#include "texts.h"

#include "config/localization_manager.h"
#include "engine/data/json.h"
#include "engine/data/ordered_map.h"
#include "engine/data/text.h"
#include "engine/files/files.h"

using namespace engine;

namespace {
using TextsByKey = OrderedMap<std::string, std::string>;

void ReadTexts(const SourceFile& file, TextsByKey& texts, std::set<std::string>& faults) {
  std::string bytes, text;
  ReadFile(file.path, bytes);
  JsonReader in(bytes);
  std::string_view key;
  if (in.BeginObject())
    while (in.NextMember(key)) {
      std::string name(key);
      in.Read(text);
      // The first definition stays, as insert doesn't replace.
      if (!texts.insert({name, text}).second) faults.insert(Format("{0}: \"{1}\" is defined twice", file.path, name));
    }
  if (!in.Error().empty()) faults.insert(file.path + ": " + in.Error());
}

// Goes by the English keys and their order, so a key without English text gets no row.
std::string Table(const TextsByKey& english, const TextsByKey& texts) {
  std::string table = "[";
  for (auto& [key, value] : english) {
    auto translated = texts.find(key);
    JsonWriter row;
    row.BeginObject();
    row.Key("Key");
    row.Write(key);
    row.Key("Value");
    row.Write(translated == texts.end() ? value : translated->second);
    row.EndObject();
    table.append(table.size() == 1 ? "\n" : ",\n").append(row.Text());
  }
  return table + "\n]\n";
}
}  // namespace

void JoinTexts(Sources& sources, const std::string& target) {
  auto& bundle = sources.bundles["configs/localeconfig.ab"];
  bundle.folder = "Configs/LocaleConfig";
  TextsByKey english, englishLaunch;
  for (std::string code : LocalizationManager::supportedLocale) {  // English first
    TextsByKey all, launch;
    for (auto& file : sources.texts) {
      if (file.Folder() != "Texts/" + code) continue;
      ReadTexts(file, all, sources.faults);
      // Reads the file a second time into a table of its own. Faults found twice count once,
      // because they are kept in a set.
      if (file.Name() == "launch") ReadTexts(file, launch, sources.faults);
    }
    if (code == "en") english = all, englishLaunch = launch;
    for (auto& [key, value] : all)
      if (!english.contains(key))
        sources.faults.insert(Format("content/Texts/{0}: \"{1}\" has no English text", code, key));
    std::string address = "Configs/LocaleConfig/locale_" + code,
                made = target + "/.made/texts/locale_" + code + ".json";
    WriteIfChanged(made, Table(english, all));
    bundle.files.push_back({made, address, "json"});
    WriteIfChanged(target + "/Configs/LocaleConfig/locale_loading_" + code, Table(englishLaunch, launch));
  }
}
