#include "core/scene/in_game_mem_inspector.h"

#include <unistd.h>

#include <algorithm>
#include <fstream>
#include <map>
#include <string>
#include <vector>

#include "core/scene/cameras.h"
#include "core/scene/game_object_factory.h"
#include "engine/data/text.h"
#include "engine/object/loop.h"
#include "engine/ui/canvas.h"
#include "engine/ui/label.h"

using namespace engine;

namespace {

constexpr double kBetweenLooks = 0.5;
constexpr size_t kKinds = 12;
constexpr int32_t kOverEverything = 30000;

int64_t MemoryInUse() {  // in bytes; 0 if the system doesn't provide it
  int64_t whole = 0, resident = 0;
  std::ifstream("/proc/self/statm") >> whole >> resident;
  return resident * sysconf(_SC_PAGESIZE);
}

std::string Describe() {
  std::vector<Ref<Component>> all;
  for (auto& root : Node::Roots()) root->CollectBelow(all);
  std::map<std::string_view, int> counts;
  for (auto& component : all) ++counts[component->Kind().name];
  std::vector<std::pair<int, std::string_view>> most;
  for (auto& [name, count] : counts) most.emplace_back(count, name);
  std::sort(most.rbegin(), most.rend());
  most.resize(std::min(most.size(), kKinds));

  std::string text = Format("{0} MB, {1} components", MemoryInUse() >> 20, all.size());
  for (auto& [count, name] : most) text += Format("\n{0} {1}", count, name);
  return text;
}

}  // namespace

GAME_COMPONENT(MBCodeMemInspector);

void Framework::InGameMemInspector::SetOn(bool on) {
  if (on == On()) return;
  if (!on) return Destroy(go_), go_ = nullptr, void();
  go_ = GameObjectFactory::Create("Framework.InGameMemInspector");
  go_->Add<MBCodeMemInspector>();
}

void MBCodeMemInspector::OnCreated() {
  auto camera = CameraManager::UICamera();
  auto screens = camera ? camera->node()->Parent()->GetBelow<Canvas>() : nullptr;
  text_ = Node::Make("MemoryText", screens ? screens->node() : node());
  RectOf(text_).Set({0, 0}, {1, 1}, {0.5f, 0.5f}, {}, {-40, -40});
  auto canvas = text_->Add<Canvas>();
  canvas->overrides = true;
  canvas->order = kOverEverything;
  auto label = text_->Add<Label>();
  label->align = Align::Start;
  label->down = Align::Start;
  label->font = "tag";
  label->letters = 28;
}
void MBCodeMemInspector::OnDestroyed() { Destroy(text_); }
void MBCodeMemInspector::OnFrame(float) {
  if (Time().realNow < next_ || !text_) return;
  next_ = Time().realNow + kBetweenLooks;
  text_->Get<Label>()->SetText(Describe());
}
