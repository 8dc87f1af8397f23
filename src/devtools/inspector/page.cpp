#include "devtools/inspector/page.h"

#include <imgui.h>

#include <algorithm>
#include <cstring>

#include "devtools/inspector/inspector.h"
#include "engine/data/text.h"
#include "storage/storage_manager.h"

namespace {

// The label column keeps its right edge, however deep a row lies.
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
    char typed[1024] = "";
    std::memcpy(typed, text.data(), std::min(text.size(), sizeof typed - 1));
    Label(label);
    bool done = ImGui::InputText("##value", typed, sizeof typed, ImGuiInputTextFlags_EnterReturnsTrue);
    done |= ImGui::IsItemDeactivatedAfterEdit();
    ImGui::PopID();
    return done ? typed : text;
  }
  bool Toggle(const std::string& label, bool on) override {
    Label(label);
    ImGui::Checkbox("##value", &on);
    ImGui::PopID();
    return on;
  }
  void BeginPage() { row_ = 0; }

 private:
  static constexpr float kIndent = 15;
  void Begin() {
    ImGui::PushID(row_++);
    ImGui::SetCursorPosX(ImGui::GetCursorStartPos().x + kIndent * float(indentLevel));
  }
  void Label(const std::string& label) {
    Begin();
    ImGui::TextUnformatted(label.c_str());
    ImGui::SameLine(std::max(float(labelWidth), kIndent * float(indentLevel) + 60));
    ImGui::SetNextItemWidth(-1);
  }
  int row_ = 0;
};

}  // namespace

void DrawInspectorPage() {
  static WindowTools tools;
  static Inspector inspector(tools);
  static std::string inputType;  // a part of a record's name
  tools.BeginPage();
  inputType = tools.TextField("Input Type", inputType);
  for (auto& root : StorageManager::Instance().Roots())
    if (root.name.find(inputType) != root.name.npos)
      inspector.Inspect(std::string(root.name), std::string(root.name), root.record.get(), *root.fields);
}
