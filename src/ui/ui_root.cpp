#include "ui/ui_root.h"

#include <algorithm>
#include <cmath>

#include "assets/resources_manager.h"
#include "core/scene/cameras.h"
#include "core/settings/configuration_controller.h"
#include "engine/motion/animator.h"
#include "engine/motion/tween.h"
#include "engine/scene/camera.h"
#include "engine/scene/layers.h"
#include "engine/scene/template.h"
#include "engine/ui/button.h"
#include "ui/developer/overlays.h"
#include "ui/sound_player.h"

using namespace engine;

GAME_COMPONENT(UIRoot);

namespace {
constexpr float kCameraDistance = 500;
constexpr const char* kClickSound = "sfx_ui_common_clickbutton";
Ref<Node> MakePlace(const char* name, Ref<Node> parent) {
  auto place = Node::Make(name, parent);
  RectOf(place).Set({0, 0}, {1, 1}, {0.5f, 0.5f}, {}, {});
  return place;
}
}  // namespace

void UIRoot::InitImmediately() {
  ResourcesManager::Instance().AddAtlasPrefix("SpriteAtlas/Cooking/");
  auto camera = Node::Make("UI Camera", node());
  camera->SetPosition({0, 0, -kCameraDistance});
  mUICamera = camera->Add<Camera>();
  CameraManager::SetUICamera(mUICamera);
  mUICamera->layers = 1 << kScreenLayer;
  mUICamera->depth = 10;
  auto canvas = Node::Make("Canvas", node());
  canvas->SetLayer(kScreenLayer);
  mRootCanvas = canvas->Add<Canvas>();
  mWorldUIRoot = MakePlace("WorldUI", canvas);
  worldRoot = MakePlace("World", canvas);
  auto black = MakePlace("BlackMask", worldRoot);
  black->Add<Image>()->SetColor({0, 0, 0});
  black->SetActive(false);
  mRoot = MakePlace("Root", canvas);
  mGuideRoot = MakePlace("GuideRoot", canvas);
  CookingEffectRoot = MakePlace("CookingEffects", canvas);
  mCurtainRoot = MakePlace("Curtains", canvas);
  mUILoadingRoot = MakePlace("Loading", canvas);
  // The edges of the safe area. Nothing uses them yet.
  auto edges = MakePlace("EnvGroup", canvas);
  edges->Add<SafeArea>();
  RectOf(Node::Make("Left", edges)).SetAnchors({0, 0.5f}, {0, 0.5f});
  RectOf(Node::Make("Up", edges)).SetAnchors({0.5f, 1}, {0.5f, 1});
  if (!ConfigurationController::Instance().Released()) node()->Add<CanvasRebuiltMonitor>();
  OnFrame(0);
  maskParent_ = MakePlace("Masks", canvas);
  touchBlock_ = MakePlace("TouchBlock", canvas);
  touchBlock_->Add<TouchField>();
  touchBlock_->SetActive(false);
  Button::AnyClicked.Add({this, [](Button& button) {
                            const std::string& own = *button.sound;  // "-": the feature plays its own
                            if (own != "-") PlayUISound(own.empty() ? std::string_view(kClickSound) : own);
                          }});
  // Above every view.
  for (auto& [place, order] :
       {std::pair(mGuideRoot, 20000), {mCurtainRoot, 21000}, {maskParent_, 22000}, {touchBlock_, 23000}}) {
    auto own = place->Add<Canvas>();
    own->overrides = true;
    own->order = order;
  }
}

void UIRoot::OnFrame(float) {
  // Clears the picture only if no other camera draws first. Otherwise the screens would erase the world.
  mUICamera->clears = Camera::All().front() == mUICamera.get();
  // Tall phones show more height, tablets more width. So whatever fits the reference size fits every screen.
  Vec2 screen = ScreenSize(), reference = *mRootCanvas->reference;
  mRootCanvas->match = screen.y * reference.x > screen.x * reference.y ? 0 : 1;

  if (!CloseDebug && !mDebugConsole && !ConfigurationController::Instance().Released())
    mDebugConsole = Instantiate("UI/UICommon/DebugConsole", mRootCanvas->node());
  if (mDebugConsole) mDebugConsole->SetActive(!CloseDebug);
}

float UIRoot::RootWidth() const { return mRoot->Rectangle()->Size().x; }
float UIRoot::RootHeight() const { return mRoot->Rectangle()->Size().y; }
void UIRoot::EnableTouch(bool enable) {
  auto group = mRootCanvas->node()->GetOrAdd<CanvasGroup>();
  group->interactable = enable;
  group->touchable = enable;
}
void UIRoot::AddTouchBlock() { touchBlock_->SetActive(true); }
void UIRoot::RemoveTouchBlock() { touchBlock_->SetActive(false); }

std::array<UIRoot::Plane, 6> UIRoot::CameraPlanes() const {
  const Mat4 whole = mUICamera->Projection() * mUICamera->View();
  auto row = [&](int i) { return std::array{whole.m[i], whole.m[i + 4], whole.m[i + 8], whole.m[i + 12]}; };
  std::array<Plane, 6> planes;
  for (int i = 0; i < 6; ++i) {
    auto side = row(i / 2), w = row(3);
    for (size_t k = 0; k < 4; ++k) side[k] = w[k] + (i % 2 ? -side[k] : side[k]);
    const Vec3 normal{side[0], side[1], side[2]};
    planes[size_t(i)] = {normal / normal.Length(), side[3] / normal.Length()};
  }
  return planes;
}

Ref<Node> UIRoot::Mask(Ref<Node>& kept, const char* address) {
  if (!kept) {
    kept = Instantiate(address, maskParent_);
    if (kept) kept->SetActive(false);
  }
  return kept;
}
void UIRoot::ShowMaskLoading(float duration) {
  auto mask = IgnoreMaskLoading ? nullptr : Mask(maskLoading_, "UI/UILoading/Loading_Mask");
  if (!mask) return;
  mask->SetActive(true);
  if (auto animator = mask->Get<Animator>()) animator->Play("Loading_Mask_appear");
  KillTweens(this);
  if (duration > 0) CallLater(duration, {this, &UIRoot::HideMaskLoading}, true).SetTarget(this);
}
void UIRoot::HideMaskLoading() {
  KillTweens(this);
  if (IgnoreMaskLoading || !maskLoading_ || !maskLoading_->ActiveSelf()) return;  // otherwise it would flash
  if (auto animator = maskLoading_->Get<Animator>()) animator->Play("Loading_Mask_disappear");
}
Color UIRoot::GetMaskColor() {
  auto mask = Mask(mask_, "UI/UILoading/CommonMask");
  auto image = mask ? mask->GetBelow<Image>() : nullptr;
  return image ? image->GetColor() : Color{0, 0, 0, 0};
}
void UIRoot::SetMaskColor(Color color) {
  auto mask = Mask(mask_, "UI/UILoading/CommonMask");
  auto image = mask ? mask->GetBelow<Image>() : nullptr;
  if (!image) return;
  image->SetColor(color);
  mask->SetActive(color.a > 0);
}

bool UIRoot::FitUIPos(Ref<Node> ui, float marginTop, float marginBottom, float marginLeft, float marginRight) {
  if (!ui) return false;
  Vec2 root = mRoot->Rectangle()->Size(), size = RectOf(ui).Size();
  Vec3 at = mRoot->ToLocal(ui->WorldPosition());
  auto fit = [](float& p, float room, float own, float low, float high) {
    float limit = p > 0 ? room / 2 - high - own / 2 : -(room / 2 - low - own / 2);
    bool reached = p > 0 ? p >= limit : p <= limit;
    if (reached) p = limit;
    return reached;
  };
  bool across = fit(at.x, root.x, size.x, marginLeft, marginRight);
  bool up = fit(at.y, root.y, size.y, marginBottom, marginTop);
  ui->SetWorldPosition(mRoot->ToWorld(at));
  return across || up;
}
bool UIRoot::FitUIPos(Ref<Node> ui, Ref<Node> safeArea) {
  if (!safeArea) return FitUIPos(ui, 0, 0, 0, 0);
  Vec2 root = mRoot->Rectangle()->Size(), safe = RectOf(safeArea).Size();
  Vec3 at = mRoot->ToLocal(safeArea->WorldPosition());
  Vec2 out{std::abs(safe.x - root.x), std::abs(safe.y - root.y)};
  float left = 0, right = 0, top = 0, bottom = 0;
  if (out.x > 1) left = at.x + out.x / 2, right = out.x / 2 - at.x;
  if (out.y > 1) top = out.y / 2 - at.y, bottom = at.y + out.y / 2;
  return FitUIPos(ui, top, bottom, left, right);
}
