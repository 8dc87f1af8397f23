/*
 * Implements the inspector's widgets with ImGui and chooses the objects to show. Both entry points
 * use the same WindowTools and Inspector, which live as long as the program, so open rows and
 * searches are kept between frames. Each calls BeginPage before it draws, then passes an object's
 * name, address and fields to the inspector.
 */
#include "devtools/inspector/page.h"

#include <imgui.h>
#include <imgui_stdlib.h>

#include <algorithm>
#include <map>
#include <utility>
#include <vector>

#include "core/inspected_sub_systems.h"
#include "core/settings/settings.h"
#include "devtools/inspector/inspector.h"
#include "engine/data/text.h"
#include "engine/scene/node.h"
#include "storage/storage_manager.h"

namespace {

// The label column keeps its right edge, however far a row is indented.
class WindowTools : public GUITools {
 public:
  bool Foldout(bool open, const std::string& text) override {
    Begin();
    if (ImGui::Selectable(((open ? "- " : "+ ") + text).c_str())) open = !open;
    ImGui::PopID();
    return open;
  }
  void LabelField(const std::string& label, const std::string& text) override {
    Label(label);
    ImGui::TextUnformatted(text.c_str());
    ImGui::PopID();
  }
  std::string TextField(const std::string& label, const std::string& text) override {
    std::string typed = text;
    Label(label);
    // The return value is true only on Enter, but `typed` holds the current text while the field
    // is active.
    const bool entered = ImGui::InputText("##value", &typed, ImGuiInputTextFlags_EnterReturnsTrue);
    // Must come before PopID, because the ID includes the row number that Label has pushed.
    const ImGuiID id = ImGui::GetID("##value");
    if (ImGui::IsItemActive()) typed_[id] = typed;
    // Refers to the item drawn last, so no other widget may come between it and InputText.
    const bool left = ImGui::IsItemDeactivatedAfterEdit();
    ImGui::PopID();
    if (entered) return typed;
    // If the developer has clicked on a row above this one, ImGui no longer returns what was typed.
    return !left ? text : ImGui::IsAnyItemActive() ? typed_[id] : typed;
  }
  std::string SearchField(const std::string& label, const std::string& text) override {
    std::string typed = text;
    Label(label);
    ImGui::InputText("##value", &typed);
    ImGui::PopID();
    return typed;
  }
  bool Toggle(const std::string& label, bool on) override {
    Label(label);
    ImGui::Checkbox("##value", &on);
    ImGui::PopID();
    return on;
  }
  // Rows are numbered in the order they are drawn. Without the reset they would have new IDs in
  // each frame, and a field would lose its focus while being typed in.
  void BeginPage() { row_ = 0; }

 private:
  static constexpr float kIndent = 15;
  void Begin() {
    // Keeps rows with equal texts apart. Each widget ends with the matching PopID.
    ImGui::PushID(row_++);
    ImGui::SetCursorPosX(ImGui::GetCursorStartPos().x + kIndent * float(indentLevel));
  }
  void Label(const std::string& label) {
    Begin();
    ImGui::TextUnformatted(label.c_str());
    // At the default width of 250, the column moves right from level 13 on: 13 * 15 + 60 = 255.
    ImGui::SameLine(std::max(float(labelWidth), kIndent * float(indentLevel) + 60));
    ImGui::SetNextItemWidth(-1);
  }
  int row_ = 0;
  std::map<ImGuiID, std::string> typed_;  // by field: what was last typed there
};

InspectedObject Look(engine::Component& component) {
  // The cast gives the start of the complete object, even where Component is not its first base.
  // The inspector adds the field offsets to this address.
  return {component.Kind().name, dynamic_cast<void*>(&component), component.Kind().members(component)};
}

WindowTools tools;
Inspector inspector(tools);

}  // namespace

void DrawInspectorPage() {
  static std::string inputType;  // a part of the name of a record, a settings file, a subsystem or a manager
  tools.BeginPage();
  inspector.Inspect("Inspector Options", "options", &inspector.options, engine::FieldsOf<Inspector::Options>());
  inputType = tools.SearchField("Input Type", inputType);
  auto show = [&](const std::string& name, void* object, const engine::Fields& fields) {
    // Matches any part of the name and is case-sensitive; with nothing entered, everything is
    // shown.
    if (name.find(inputType) != name.npos) inspector.Inspect(name, name, object, fields);
  };
  for (auto& root : StorageManager::Instance().Roots()) show(std::string(root.name), root.record.get(), *root.fields);
  for (auto& file : SettingsInUse()) show(file.name, file.settings, *file.fields);
  // Collected before drawing, so that subsystems and managers appear in one list sorted by name.
  std::vector<InspectedObject> running;
  for (auto* look : InspectedSubSystems()) running.push_back(look());
  for (auto& root : engine::Node::Roots())  // managers are components of such nodes
    for (auto& component : root->Components()) running.push_back(Look(*component));
  std::ranges::sort(running, {}, &InspectedObject::name);
  for (auto& seen : running)
    if (!seen.fields.empty()) show(std::string(seen.name), seen.object, seen.fields);
}

void DrawMembers(engine::Component& component) {
  tools.BeginPage();
  auto seen = Look(component);
  // Uses the name as the path, as the page does, so a component opened here is open there too.
  if (!seen.fields.empty()) inspector.Inspect("members", std::string(seen.name), seen.object, seen.fields);
}
