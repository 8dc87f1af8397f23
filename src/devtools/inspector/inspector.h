#pragma once
#include <cstdint>
#include <map>
#include <string>
#include <string_view>

#include "devtools/inspector/json_value.h"
#include "engine/data/fields.h"

// The widgets that the inspector uses. Each call draws one in the current frame and returns what the developer has
// entered there. Tests have their own implementation.
class GUITools {
 public:
  virtual ~GUITools() = default;
  virtual bool Foldout(bool open, const std::string& text) = 0;
  virtual void LabelField(const std::string& label, const std::string& text) = 0;
  virtual std::string TextField(const std::string& label, const std::string& text) = 0;
  // Unlike TextField, returns the text while it is still being typed.
  virtual std::string SearchField(const std::string& label, const std::string& text) = 0;
  virtual bool Toggle(const std::string& label, bool on) = 0;

  int32_t labelWidth = 0, indentLevel = 0;
};

// Shows values of the running game as a tree, and lets developers change them. Rows are identified by their paths. Each
// value is shown in its JSON form, as in the save, so the inspector doesn't have to know any types.
class Inspector {
 public:
  struct Options {
    int32_t labelWidth = 250;
    int32_t listBucketSize = 30;    // more elements are shown in groups
    int32_t showSearchAtSize = 10;  // from this size on, there is a search field
    bool sortFields = false;
  };
  explicit Inspector(GUITools& tools) : tools_(tools) {}

  // Draws a row with its open children. Returns true if something was changed.
  bool Inspect(const std::string& name, const std::string& path, void* value, const engine::Codec& codec);
  bool Inspect(const std::string& name, const std::string& path, void* object, const engine::Fields& fields);

  Options options;
  std::map<std::string, bool> isFoldout;  // by path; true: open

 private:
  bool Unfold(const std::string& name, const std::string& path);
  bool InspectValue(const std::string& name, const std::string& path, JsonValue& value);
  bool Resize(JsonValue& list);
  const std::string& Filter(const std::string& path, size_t count);
  bool EditDict(const std::string& path, JsonValue& value);
  bool Traversal(const std::string& path, JsonValue& value, const std::vector<size_t>& shown, size_t start, size_t end);

  // The filter is updated when the developer pauses typing, or has been typing for a while.
  struct Search {
    std::string text, filter;
    double changed = 0, differs = 0;  // when the text last changed, and since when it differs from the filter
  };
  GUITools& tools_;
  std::map<std::string, Search> searches_;  // by path
};

std::string CutName(std::string_view key);  // removes line breaks, and the middle of long names
