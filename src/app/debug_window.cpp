#ifdef GAME_DEVTOOLS
#include "app/debug_window.h"

#include <imgui.h>
#include <imgui_stdlib.h>

#include <algorithm>
#include <array>

#include "app/preview.h"
#include "core/scene/in_game_mem_inspector.h"
#include "devtools/inspector/page.h"
#include "engine/data/text.h"
#include "engine/draw/renderer.h"
#include "engine/draw/texture.h"
#include "engine/object/loop.h"
#include "engine/scene/camera.h"
#include "engine/ui/ui_rect.h"

using namespace engine;

namespace {

struct DebugWindow {
  bool open = false;
  std::shared_ptr<Texture> letters;
  std::array<float, 240> frames{};
  size_t next = 0;
  Ref<Node> chosen;
  std::vector<std::string> screens;
  char filter[64] = "";
};
DebugWindow& D() {
  static DebugWindow window;
  return window;
}

void Begin() {
  ImGui::CreateContext();
  ImGuiIO& io = ImGui::GetIO();
  io.IniFilename = nullptr;
  io.FontGlobalScale = 1.2f;
  io.KeyMap[ImGuiKey_Backspace] = SDL_SCANCODE_BACKSPACE;
  io.KeyMap[ImGuiKey_Enter] = SDL_SCANCODE_RETURN;
  unsigned char* pixels = nullptr;
  int width = 0, height = 0;
  io.Fonts->GetTexDataAsRGBA32(&pixels, &width, &height);
  std::vector<uint32_t> premultiplied(size_t(width * height));
  for (size_t i = 0; i < premultiplied.size(); ++i) premultiplied[i] = uint32_t(pixels[i * 4 + 3]) * 0x01010101u;
  D().letters = Texture::Make(width, height, std::move(premultiplied));
  D().letters->Smooth(false);
  D().screens = FindScreens();
}

void Tree(Node& node) {
  ImGuiTreeNodeFlags flags = ImGuiTreeNodeFlags_OpenOnArrow | (node.ChildCount() ? 0 : ImGuiTreeNodeFlags_Leaf) |
                             (D().chosen.get() == &node ? ImGuiTreeNodeFlags_Selected : 0);
  ImGui::PushID(&node);
  ImGui::PushStyleColor(ImGuiCol_Text, node.Active() ? IM_COL32_WHITE : IM_COL32(150, 150, 150, 255));
  bool open = ImGui::TreeNodeEx("node", flags, "%s", node.Name().c_str());
  ImGui::PopStyleColor();
  if (ImGui::IsItemClicked()) D().chosen = &node;
  if (open) {
    for (size_t i = 0; i < node.ChildCount(); ++i) Tree(*node.Child(i));
    ImGui::TreePop();
  }
  ImGui::PopID();
}

void Settings(Component& component, Ref<Node>& leadsTo) {
  for (auto& field : *component.Kind().settings()) {
    auto* codec = static_cast<const SettingCodec*>(field.codec);
    void* setting = SettingIn(component, field.offset);
    const std::string name(field.name);
    if (codec->nodeOf) {  // a reference: its button selects the node that it leads to
      Node* there = codec->nodeOf(setting);
      if (ImGui::Button(((there ? there->Name() : "none") + "##" + name).c_str()) && there) leadsTo = there;
      ImGui::SameLine();
      ImGui::TextUnformatted(name.c_str());
    } else if (codec == &kCodec<Setting<std::string>>) {
      ImGui::InputText(name.c_str(), &static_cast<Setting<std::string>*>(setting)->Value());
    } else if (codec->get) {
      float v[4];
      codec->get(setting, v);
      if (ImGui::DragScalarN(name.c_str(), ImGuiDataType_Float, v, codec->numbers, 0.05f)) codec->set(setting, v);
    }
  }
}

void Chosen() {
  if (!D().chosen) return;
  Node& node = *D().chosen;
  bool active = node.ActiveSelf();
  ImGui::Text("%s, layer %d", node.Name().c_str(), node.Layer());
  if (ImGui::Checkbox("active", &active)) node.SetActive(active);
  Vec3 at = node.Position(), scale = node.Scale();
  if (ImGui::DragFloat3("position", &at.x)) node.SetPosition(at);
  if (ImGui::DragFloat3("scale", &scale.x, 0.01f)) node.SetScale(scale);
  if (UIRect* rect = node.Rectangle()) {
    Vec2 size = rect->SizeDelta();
    if (ImGui::DragFloat2("size", &size.x)) rect->SetSizeDelta(size);
  }
  Ref<Node> next = D().chosen;
  for (auto& c : node.Components()) {
    ImGui::PushID(c.get());
    if (ImGui::CollapsingHeader(std::string(c->Kind().name).c_str())) {
      Settings(*c, next);
      DrawMembers(*c);
    }
    ImGui::PopID();
  }
  D().chosen = next;
}

void ShowAll() {
  ImGui::Begin("Game", &D().open);
  auto& counts = Renderer::LastFrame();
  float longest = *std::max_element(D().frames.begin(), D().frames.end());
  ImGui::Text("%d draw calls, %d corners, %d solids", counts.drawCalls, counts.vertices, counts.meshes);
  ImGui::PlotLines("ms", D().frames.data(), int(D().frames.size()), int(D().next), nullptr, 0, std::max(longest, 20.f),
                   {0, 60});
  if (ImGui::CollapsingHeader("Open a screen")) {
    ImGui::InputText("holding", D().filter, sizeof D().filter);
    for (auto& screen : D().screens)
      if (screen.find(D().filter) != screen.npos && ImGui::Selectable(screen.c_str())) OpenScreen(screen);
  }
  bool inspects = Framework::InGameMemInspector::On();
  if (ImGui::Checkbox("Inspector", &inspects)) Framework::InGameMemInspector::SetOn(inspects);
  if (inspects && ImGui::CollapsingHeader("Saved", ImGuiTreeNodeFlags_DefaultOpen)) DrawInspectorPage();
  if (ImGui::CollapsingHeader("Nodes", ImGuiTreeNodeFlags_DefaultOpen))
    for (size_t i = 0; i < Node::Roots().size(); ++i) Tree(*Node::Roots()[i]);
  ImGui::Separator();
  Chosen();
  ImGui::End();
}

void Paint(Painter& painter) {
  ImDrawData* data = ImGui::GetDrawData();
  if (!data || !D().open) return;
  Vec2 screen = ScreenSize();
  std::vector<Vertex> corners;
  for (int l = 0; l < data->CmdListsCount; ++l) {
    const ImDrawList& list = *data->CmdLists[l];
    corners.clear();
    for (auto& v : list.VtxBuffer)  // ImGui's y points down; the texture's rows do, too, so uv stays as it is
      corners.push_back({{v.pos.x, screen.y - v.pos.y, 0}, {v.uv.x, v.uv.y}, v.col, {}});
    for (auto& command : list.CmdBuffer) {
      DrawState state;
      state.texture = D().letters.get();
      const ImVec4 c = command.ClipRect;
      const Vec2 low = painter.ToPixels({c.x, screen.y - c.w, 0}), high = painter.ToPixels({c.z, screen.y - c.y, 0});
      state.clip = {low.x, low.y, high.x - low.x, high.y - low.y};
      painter.Triangles(state, corners, {list.IdxBuffer.Data + command.IdxOffset, command.ElemCount});
    }
  }
}

}  // namespace

bool DebugTakes(const SDL_Event& event) {
  if (event.type == SDL_KEYDOWN && event.key.keysym.sym == SDLK_F1) {
    if (!ImGui::GetCurrentContext()) Begin();
    D().open = !D().open;
    return true;
  }
  if (!D().open) return false;
  ImGuiIO& io = ImGui::GetIO();
  int width = 1, height = 1;
  SDL_GetWindowSize(Renderer::Window(), &width, &height);
  Vec2 pixels = ScreenSize();
  auto x = [&](int at) { return float(at) * pixels.x / float(width); };
  auto y = [&](int at) { return float(at) * pixels.y / float(height); };
  switch (event.type) {
    case SDL_MOUSEMOTION:
      io.MousePos = {x(event.motion.x), y(event.motion.y)};
      return io.WantCaptureMouse;
    case SDL_MOUSEBUTTONDOWN:
    case SDL_MOUSEBUTTONUP:
      io.MouseDown[0] = event.type == SDL_MOUSEBUTTONDOWN;
      return io.WantCaptureMouse;
    case SDL_MOUSEWHEEL:
      io.MouseWheel += event.wheel.preciseY;
      return io.WantCaptureMouse;
    case SDL_TEXTINPUT:
      io.AddInputCharactersUTF8(event.text.text);
      return io.WantCaptureKeyboard;
    case SDL_KEYDOWN:
    case SDL_KEYUP:
      io.KeysDown[event.key.keysym.scancode] = event.type == SDL_KEYDOWN;
      return io.WantCaptureKeyboard;
    default:
      return false;
  }
}

void DrawDebugWindow() {
  D().frames[D().next++ % D().frames.size()] = Time().realDelta * 1000;
  D().next %= D().frames.size();
  if (!D().open) return;
  ImGuiIO& io = ImGui::GetIO();
  io.DisplaySize = {ScreenSize().x, ScreenSize().y};
  io.DeltaTime = std::max(Time().realDelta, 0.001f);
  ImGui::NewFrame();
  ShowAll();
  ImGui::Render();
  if (io.WantTextInput && !SDL_IsTextInputActive()) SDL_StartTextInput();  // the game's text fields stop it
  Renderer::SetOverlay(&Paint);
}
#endif
