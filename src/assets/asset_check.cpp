#include "assets/asset_check.h"

#ifdef GAME_DEVTOOLS
#include <algorithm>

#include "assets/asset_config.h"
#include "assets/download_batch.h"
#include "assets/file_paths.h"
#include "assets/resources_manager.h"
#include "assets/version_manager.h"
#include "core/device/sdk_events.h"
#include "core/subjects.h"
#include "engine/data/text.h"
#include "engine/draw/font.h"
#include "engine/draw/mesh.h"
#include "engine/draw/texture.h"
#include "engine/files/bundle.h"
#include "engine/motion/animator.h"
#include "engine/motion/skeleton.h"
#include "engine/object/completion.h"
#include "engine/object/log.h"
#include "engine/scene/camera.h"
#include "engine/scene/template.h"
#include "engine/sound/sound.h"
#include "engine/ui/button.h"
#include "engine/ui/canvas.h"

using namespace engine;

GAME_COMPONENT(AssetCheck);
GAME_COMPONENT(EnterAssetCheck);

namespace {

constexpr const char* kScene = R"(<Screen add="AssetCheck" scrollControl="List" AssetCheck.text="List/Viewport/Text">
  <ScrollView name="List" anchor="fill" size="-40 -40" vertical="true">
    <Node name="Viewport" anchor="fill" add="RectMask">
      <Label name="Text" anchor="wide top" size="0 40" font="badge" align="left" down="top" tags="true" shrink="false"
             add="SizeFitter" SizeFitter.width="false"/>
    </Node>
  </ScrollView>
</Screen>)";

constexpr ResourceKind kKinds[] = {kResourceKind<Template>,     kResourceKind<SpriteAtlas>,  kResourceKind<Texture>,
                                   kResourceKind<FontFile>,     kResourceKind<SoundClip>,    kResourceKind<TextAsset>,
                                   kResourceKind<AnimatorData>, kResourceKind<SkeletonData>, kResourceKind<Mesh>};
// Returns null if the asset is missing, damaged or of an unknown kind.
std::shared_ptr<engine::Asset> Load(const Bundle& bundle, const Bundle::Entry& entry) {
  std::shared_ptr<engine::Asset> asset;
  std::string bytes;
  auto known = std::ranges::find(kKinds, std::string_view(entry.kind), &ResourceKind::name);
  if (known != std::end(kKinds) && bundle.Read(entry.name, entry.kind, bytes))
    Guarded(entry.name, [&] { asset = known->decode(std::move(bytes), entry.name); });
  return asset;
}

std::string Here(std::string_view bundle) { return FilePathTools::platformDownloadPath().append("/").append(bundle); }

}  // namespace

// --- the hidden way to open it

void EnterAssetCheck::OnCreated() {
  if (auto left = node()->Find<Button>("Left")) left->Clicked.Add({this, &EnterAssetCheck::LeftOnClick});
  if (auto right = node()->Find<Button>("Right")) right->Clicked.Add({this, &EnterAssetCheck::RightOnClick});
}
void EnterAssetCheck::Enter() {
  if (enter_ || leftCnt_ != 10 || rightCnt_ != 10) return;
  if (loopTime_ < 1) {
    enter_ = true;
    AssetCheck::CheckStart();
  } else {
    --loopTime_;
    leftCnt_ = rightCnt_ = 0;
  }
}

Ref<AssetCheck> AssetCheck::CheckStart() {
  EventManager::Instance().Trigger(SDKEvents::AssetCheckClearEvent());
  ResourcesManager::Instance().Clear();
  ClearScene();
  auto scene = Node::Make("AssetCheck");
  auto camera = Node::Make("UI Camera", scene);  // canvases look for this name
  camera->SetPosition({0, 0, -100});
  camera->Add<Camera>();
  auto canvas = Node::Make("Canvas", scene);
  canvas->Add<Canvas>();
  auto screen = std::static_pointer_cast<Template>(Template::Decode(kScene, "AssetCheck"));
  return screen->Instantiate(canvas)->Get<AssetCheck>();
}

// --- the log

void AssetCheck::Log(std::string line, bool refreshEndLine) {
  if (refreshEndLine && lastRefreshEndLine_) logValue_.resize(lastIndex_);
  lastIndex_ = logValue_.size();
  lastRefreshEndLine_ = refreshEndLine;
  logValue_ += line + "\n";
  if (*text) (*text)->SetText(logValue_);
  Bottom().Detach();
}
void AssetCheck::Fail(std::string_view what) {
  Log(Format("<color=#880000FF>{0}</color>", what));
  fail_ = true;
}
void AssetCheck::Warning(std::string_view what) { Log(Format("<color=#CCCC00FF>{0}</color>", what)); }
void AssetCheck::Result() {
  Log(fail_ ? "<color=#880000FF>fail!!!</color>" : "<color=#00FF00FF>success!!!</color>");
  done_ = true;
}
void AssetCheck::Progress(const char* what, size_t done, size_t all) {
  Log(Format("{0} progress：{1:F1}%", what, all ? 100.0 * double(done) / double(all) : 100.0), done > 0);
}
Task<> AssetCheck::Bottom() {
  co_await EndOfFrame();
  if (*scrollControl) (*scrollControl)->SetNormalized({0, 0});
}

// --- the steps

Task<> AssetCheck::Check() {
  if (co_await InitVersion()) {
    co_await CheckInitPackage();
    co_await DownLoadAllAsset();
    co_await CheckAllAsset();
  }
  Result();
}

Task<bool> AssetCheck::InitVersion() {
  Completion<bool> loaded;
  VersionManager::Instance().LoadRemoteVersionFile({this, [loaded](bool good) { loaded.Set(good); }});
  bool good = co_await loaded;
  if (good)
    Log("init version done");
  else
    Fail(VersionManager::Instance().RemoteFault());
  co_return good;
}

Task<> AssetCheck::CheckInitPackage() {
  auto recorded = ReadBuiltInManifest();
  std::vector<std::string> paths, bundles, digests;
  for (auto& group : AssetConfigController::Instance().Groups)
    for (bool inside : {true, false})
      for (auto& path : group.GetInInitialPacketPaths(inside)) {
        paths.push_back(path);
        bundles.push_back(path + ".ab");
        auto entry = recorded->Find(bundles.back());
        digests.push_back(entry ? entry->Md5 : "");
      }
  AssetUtils::Empty(FilePathTools::platformDownloadPath());
  Log("clean initpackage done");
  Progress("copy", 0, bundles.size());
  Completion<std::vector<DownloadManager::CopyFailure>> copied;
  DownloadManager::Instance().CopyBundleToDownloadFolder(
      FilePathTools::packagedBundlePath(), FilePathTools::platformDownloadPath(), paths,
      {this, [copied](std::vector<DownloadManager::CopyFailure> failures) { copied.Set(std::move(failures)); }});
  auto failures = co_await copied;
  for (auto& failure : failures) Fail(Format("can not copy file : {0}", failure.bundle));
  for (size_t i = 0; i < bundles.size(); ++i) {
    std::string md5 = AssetUtils::BuildFileMd5(Here(bundles[i]));
    if (!md5.empty() && md5 != digests[i]) Fail(Format("{0} md5 not equal version record", bundles[i]));
    Progress("copy", i + 1, bundles.size());
    co_await NextFrame();
  }
  Log("copy initpackage done");
  co_await CheckAsset(bundles);
  Log("check initpackage done");
}

Task<> AssetCheck::CheckAsset(std::vector<std::string> names) {
  std::vector<std::shared_ptr<Bundle>> bundles;
  Progress("load bundle", 0, names.size());
  for (size_t i = 0; i < names.size(); ++i) {
    if (auto bundle = Bundle::Open(Here(names[i])))
      bundles.push_back(std::move(bundle));
    else
      Fail(Format("can not load bundle file : {0}", names[i]));
    Progress("load bundle", i + 1, names.size());
    co_await NextFrame();
  }
  Progress("Object", 0, bundles.size());
  for (size_t i = 0; i < bundles.size(); ++i) {
    for (auto& entry : bundles[i]->Entries()) {
      auto& name = entry.name;
      int faults = FaultCount();  // a template that uses a missing class or setting logs a fault
      auto asset = Load(*bundles[i], entry);
      if (!asset) Fail(Format("null in bundle load : {0}, {1}", bundles[i]->Name(), name));
      if (!asset || entry.kind != Template::kKind) continue;
      auto instance = std::static_pointer_cast<Template>(asset)->Instantiate(node());
      if (!instance) Fail(Format("{0} instance is null inbundle ：{1}", name, bundles[i]->Name()));
      if (FaultCount() > faults)
        Fail(Format("{0} holds a missing component in bundle ：{1}", name, bundles[i]->Name()));
      if (instance) DestroyNow(instance);
    }
    Progress("Object", i + 1, bundles.size());
    co_await NextFrame();
  }
  Progress("unload bundle", 0, bundles.size());
  for (size_t i = 0; i < bundles.size(); ++i) {
    bundles[i] = nullptr;
    Progress("unload bundle", i + 1, bundles.size());
  }
}

Task<> AssetCheck::DownLoadAllAsset() {
  DownloadManager::Files files;
  for (auto& [key, group] : VersionManager::Instance().GetRemoteVersion()->ResGroups)
    for (auto& [name, bundle] : group->AssetBundles) files[name] = bundle.Md5;
  auto batch = New<DownloadBatch>();
  batch->Start(files);
  Progress("download", 0, files.size());
  for (size_t left = files.size(); left;) {
    co_await NextFrame();
    if (left != batch->Left()) Progress("download", files.size() - batch->Left(), files.size());
    left = batch->Left();
  }
  for (auto& info : batch->Infos())
    if (info->result != DownloadResult::Success) Fail(Format("can not download : {0}", info->url));
  Log("download all asset done");
}

Task<> AssetCheck::CheckAllAsset() {
  std::vector<std::string> names;
  for (auto& [key, group] : VersionManager::Instance().GetRemoteVersion()->ResGroups)
    for (auto& [name, bundle] : group->AssetBundles) names.push_back(name);
  co_await CheckAsset(names);
  Log("check all asset done");
}
#endif
