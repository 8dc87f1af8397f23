#pragma once
#include <gtest/gtest.h>

#include <filesystem>
#include <map>
#include <memory>
#include <string>

#include "assets/asset_config.h"
#include "assets/file_paths.h"
#include "assets/reading_thread.h"
#include "assets/version_manager.h"
#include "core/settings/configuration_controller.h"
#include "engine/data/cipher.h"
#include "engine/data/preferences.h"
#include "engine/files/files.h"
#include "engine/object/loop.h"
#include "net/protocol/error_code.pb.h"
#include "storage/storage_manager.h"
#include "tests/built_content.h"
#include "tests/net/game_server.h"
#include "tests/net/net_fixture.h"
#include "tests/scripted_platform.h"

// A build of the app, a device and a resource server, each a folder of its own. Bundles are short texts here.
class GameFolders : public testing::Test, public engine::Object {
 protected:
  using Bundles = std::map<std::string, std::string>;  // "ui/shop" -> what its file holds
  using Manifest = std::shared_ptr<::Asset::VersionInfo>;

  GameFolders() {
    // A test may run itself a second time as a process to be killed, which shares the folders.
    const char* given = std::getenv("GAME_FOLDERS");
    folder_ = given ? given : std::filesystem::temp_directory_path() / ("game-folders" + std::to_string(getpid()));
    std::filesystem::remove_all(folder_);
    for (auto folder : {"/server", "/app"}) engine::MakeFolder(folder_ + folder);
    // The process reads the settings only once, so other tests need them, too.
    std::filesystem::create_directory_symlink(std::filesystem::absolute(BuiltContent() + "/Settings"),
                                              folder_ + "/app/Settings");
    StartGame();
    groups_ = AssetConfigController::Instance().Groups;
  }
  ~GameFolders() override {
    EndGame();
    engine::Platform::Use(nullptr);  // other tests read the content as it was built
    AssetConfigController::Instance().Groups = groups_;
    std::filesystem::remove_all(folder_);
  }

  // Starts the game again after its process has ended, with what that has left on the device.
  void StartGame() {
    EndGame();
    FilePathTools::UseBundleFolder("");
    auto device = engine::New<engine::ScriptedPlatform>();
    device->dataFolder = folder_ + "/device";
    device->contentFolder = folder_ + "/app";
    device->versionCode = 100;
    engine::Platform::Use(std::move(device));
    engine::MakeFolder(folder_ + "/device");
    engine::Preferences::Open(folder_ + "/device/preferences");
    StorageManager::Instance().Release();
    StorageManager::Instance().Init(NewRoots());
    engine::Node::Make("Requests")
        ->Add<APIManager>()
        ->Init({.standIn = [this](const PendingRequest& request, Message& answer) { return Answer(request, answer); }});
    engine::Step(0.1);  // so that time stamps come from the clock of this device
  }
  static void EndGame() {
    bool written = false;  // whether files that are being written are complete
    RunOnWriteThread([] {}, [&] { written = true; });
    RunUntil([&] { return written; });
    std::vector<engine::Ref<engine::Node>> roots;
    for (auto& root : engine::Node::Roots()) roots.push_back(root);
    for (auto root : roots) engine::DestroyNow(root);
    engine::Shutdown();
    SetLocalManifest(nullptr);
  }
  virtual wire::ErrorCode Answer(const PendingRequest&, Message&) { return wire::NETWORK_ERROR; }

  static Manifest Describe(const std::string& version, const Bundles& bundles, bool wholeGroups = false) {
    auto manifest = std::make_shared<::Asset::VersionInfo>();
    manifest->Version = version;
    manifest->UniqueID = version + "-build";
    manifest->EngineVersion = "2021.1.0";
    for (auto& [path, text] : bundles) {
      std::string group = path.substr(0, path.find('/'));
      if (!manifest->GetVersionItemInfo(group)) manifest->Add(group, std::make_shared<VersionItemInfo>());
      manifest->GetVersionItemInfo(group)->UpdateWholeGroup = wholeGroups;
      AssetBundleInfo entry;
      entry.AssetBundleName = path + ".ab";
      entry.HashString = entry.Md5 = engine::Md5(text);
      manifest->GetVersionItemInfo(group)->Add(entry.AssetBundleName, entry);
    }
    return manifest;
  }
  // Installs what the store delivers: the manifest and all its bundles.
  void Install(const Manifest& manifest, const Bundles& bundles) {
    Write("app/versionfile/Version", manifest->ToJson() + "\n");
    auto& groups = AssetConfigController::Instance().Groups;
    groups = {{"all", "1", 0, {}, false}};
    for (auto& [path, text] : bundles) {
      Write("app/assetpack/" + path + ".ab", text);
      groups[0].Paths.push_back({path, true});
    }
  }
  void Publish(const Manifest& manifest, const Bundles& bundles) {
    for (auto& [path, text] : bundles) Write("server/android/" + manifest->Version + "/" + path + ".ab", text);
    Write("server/android/Version.1.txt", manifest->ToJson());
  }
  // One server for all tests. It looks into the folders whenever it is asked.
  GameServer& StartServer() {
    setenv("GAME_SERVER_CALENDAR", (folder_ + "/calendar").c_str(), 1);
    static GameServer server("--files " + folder_ + "/server");
    ConfigurationController::Instance().Res_Server_URL_Beta = server.Address() + "/files/";
    return server;
  }
  static void LoseServer() { ConfigurationController::Instance().Res_Server_URL_Beta = "http://127.0.0.1:1/"; }

  void Write(const std::string& path, const std::string& text) {
    ASSERT_EQ(engine::ReplaceFile(folder_ + "/" + path, text), engine::FileResult::Done);
  }
  std::string Read(const std::string& path) const {
    std::string text;
    return engine::ReadFile(folder_ + "/" + path, text) == engine::FileResult::Done ? text : "none";
  }
  // Returns the bundles on the device with their texts.
  std::string OnDevice() const {
    std::string all;
    for (auto& file : engine::ListFiles(folder_ + "/device/DownLoad/android", true))
      if (file.ends_with(".ab")) all += file + "=" + Read("device/DownLoad/android/" + file) + " ";
    return all;
  }
  static VersionManager& versions() { return VersionManager::Instance(); }
  static void Play(double seconds) {
    for (double t = 0; t < seconds; t += 0.1) engine::Step(0.1);
  }
  // Returns "yes" or "no", depending on whether the list could be loaded, or nothing if there was no answer.
  std::string Load() {
    auto said = std::make_shared<std::string>();
    versions().LoadVersionFile({this, [said](bool good) { *said += good ? "yes" : "no"; }});
    RunUntil([&] { return !said->empty(); });
    return *said;
  }

  std::string folder_;

 private:
  std::vector<BundleGroup> groups_;
};
