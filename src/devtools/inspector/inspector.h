#pragma once
#include <cstdint>
#include <map>
#include <string>
#include <string_view>

#include "devtools/inspector/json_value.h"
#include "engine/data/fields.h"

// What the inspector draws with. Each call draws its widgets in the present frame and answers with what the developer
// has left in them. Tests bring their own.
class GUITools {
 public:
  virtual ~GUITools() = default;
  virtual bool Foldout(bool open, const std::string& text) = 0;
  virtual void LabelField(const std::string& label, const std::string& text) = 0;
  virtual std::string TextField(const std::string& label, const std::string& text) = 0;
  virtual std::string SearchField(const std::string& label, const std::string& text) = 0;  // answers while typing
  virtual bool Toggle(const std::string& label, bool on) = 0;

  int32_t labelWidth = 0, indentLevel = 0;
};

// Shows values of the running game as a tree, each row by its path, and lets developers change them. It goes by the
// JSON that every saved field is written to, so it needs to know no kind of value.
class Inspector {
 public:
  struct Options {
    int32_t labelWidth = 250;
    int32_t listBucketSize = 30;    // more elements are shown in groups
    int32_t showSearchAtSize = 10;  // from so many on there is a search field
    bool sortFields = false;
  };
  explicit Inspector(GUITools& tools) : tools_(tools) {}

  // One row with its open children; true when something was changed.
  bool Inspect(const std::string& name, const std::string& path, void* value, const engine::Codec& codec);
  bool Inspect(const std::string& name, const std::string& path, void* object, const engine::Fields& fields);

  Options options;
  std::map<std::string, bool> isFoldout;  // by path: open

 private:
  bool Unfold(const std::string& name, const std::string& path);
  bool InspectValue(const std::string& name, const std::string& path, JsonValue& value);
  bool Resize(JsonValue& list);
  const std::string& Filter(const std::string& path, size_t count);
  bool EditDict(const std::string& path, JsonValue& value);
  bool Traversal(const std::string& path, JsonValue& value, const std::vector<size_t>& shown, size_t start, size_t end);

  // The filter follows the text when typing pauses, or has gone on for a while.
  struct Search {
    std::string text, filter;
    double changed = 0, differs = 0;  // since when
  };
  GUITools& tools_;
  std::map<std::string, Search> searches_;  // by path
};

std::string CutName(std::string_view key);  // without line breaks, and its middle left out when it is long
