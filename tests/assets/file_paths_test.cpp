#include "assets/file_paths.h"

#include <gtest/gtest.h>

#include <filesystem>

#include "assets/asset_config.h"
#include "assets/encrypt_decrypt.h"
#include "assets/reserved/file_paths.h"
#include "engine/files/files.h"
#include "engine/platform/platform.h"
#include "tests/built_content.h"

TEST(FilePathTools, SplitsPathsIntoFolderAndFileName) {
  using namespace FilePathTools;
  struct {
    std::string_view path, name, folder, withSlash, file;
  } cases[] = {{"ui/common/icon", "ui/common", "", "ui/common/", "icon"}, {"icon", "", "", "", "icon"}};
  for (auto& c : cases) {
    EXPECT_EQ(GetDirectoryName(c.path), c.name);
    EXPECT_EQ(GetDirectoryPath(c.path), c.withSlash);
    EXPECT_EQ(GetFileName(c.path), c.file);
  }
  EXPECT_EQ(GetFileExtension("a.b.png"), ".png");
  EXPECT_EQ(GetFileExtension("readme"), "");
  EXPECT_EQ(NormalizeDirectory(""), "");
  EXPECT_EQ(NormalizeDirectory("a\\b"), "a/b/");
}

TEST(FilePathTools, FindsFilesAndFoldersByPattern) {
  std::string folder = std::filesystem::temp_directory_path() / ("paths" + std::to_string(getpid()));
  engine::ReplaceFile(folder + "/Chapter1/a.txt", "");
  engine::ReplaceFile(folder + "/b.txt", "abc");
  EXPECT_EQ(FilePathTools::GetFiles(folder, "\\.TXT$").size(), 1u);
  EXPECT_EQ(FilePathTools::GetFiles(folder, "^a", true), std::vector<std::string>{folder + "/Chapter1/a.txt"});
  EXPECT_EQ(FilePathTools::GetDirectories(folder, "^chapter\\d$").size(), 1u);
  EXPECT_TRUE(FilePathTools::GetFiles(folder + "/none", ".").empty());
  EXPECT_EQ(AssetUtils::BuildFileMd5(folder + "/b.txt"), "900150983cd24fb0d6963f7d28e17f72");
  EXPECT_EQ(AssetUtils::BuildFileMd5(folder + "/Chapter1/a.txt"), "d41d8cd98f00b204e9800998ecf8427e");
  EXPECT_EQ(AssetUtils::BuildFileMd5(folder + "/none"), "");
  std::filesystem::remove_all(folder);
}

TEST(AssetConfig, KnowsWhichBundlesComeWithTheApp) {
  BundleGroup group;
  group.Paths = {{"UI/Shop", true, false, "", "", ""}, {"UI/Later", false, true, "lib", "g", "X/Later"}};
  EXPECT_TRUE(group.IsInInitialPacket("ui/shop.ab"));
  EXPECT_FALSE(group.IsInInitialPacket("UI/Shop.ab"));
  EXPECT_FALSE(group.IsInInitialPacket("ab"));
  EXPECT_EQ(group.GetBundlePaths(true), std::vector<std::string>{"UI/Shop"});
  EXPECT_EQ(group.GetInInitialPacketPaths(true), std::vector<std::string>{"ui/shop"});
  EXPECT_EQ(group.GetBundleByPathOutside("x/later.ab")->NameOutside, "lib");
  AssetConfigController config;
  config.Groups = {group};
  EXPECT_TRUE(config.IsPathsNoRepetition());
  config.Groups = {group, group};
  EXPECT_FALSE(config.IsPathsNoRepetition());
}

TEST(AssetConfig, ExpandsPatternsToExistingFolders) {
  namespace fs = std::filesystem;
  fs::path before = fs::current_path(), folder = fs::temp_directory_path() / ("export" + std::to_string(getpid()));
  for (const char* file : {"UI/Shop/a.png", "UI/Lobby/a.png", "UI/Event/a.png", "UI/Empty/.keep", "World/1/Hd/a.png"})
    engine::ReplaceFile(folder / "Assets/Export" / file, "");
  fs::current_path(folder);
  AssetConfigController config;
  config.ActivityResPaths = {"UI/Event"};
  config.Groups = {{"old", "1", 0, {{"Lib/Fonts", true, true, "lib", "g", "Fonts"}, {"UI/Gone"}}}};
  AssetConfigPrototype prototype;
  prototype.Groups = {
      {"all", "2", 0, {{"UI/Lobby", true}, {"UI/.*", false, false, "", "", "x/{0}"}, {R"(World\/\d\/Hd)"}}}};
  prototype.Modify(config);
  fs::current_path(before);
  fs::remove_all(folder);
  std::string found;
  for (auto& bundle : config.Groups[0].Paths)
    found += bundle.Path + (bundle.InInitialPacket ? "+ " : " ") + bundle.PathOutside + ";";
  EXPECT_EQ(found, "Lib/Fonts+ Fonts;UI/Lobby+ ;UI/Shop x/shop;World/1/Hd ;");
}

TEST(EncryptDecrypt, DecryptsWhatItEncrypted) {
  engine::Platform::Get().contentFolder = BuiltContent();
  for (const char* text : {"a", "sixteen letters.", "Grüße, 你好"})
    EXPECT_EQ(EncryptDecrypt::Decrypt(EncryptDecrypt::Encrypt(text)), text);
  EXPECT_EQ(EncryptDecrypt::Encrypt("sixteen letters.").size(), 44u);
  EXPECT_EQ(EncryptDecrypt::Encrypt(""), "");
  EXPECT_THROW(EncryptDecrypt::Decrypt("no Base64!"), std::invalid_argument);
  EXPECT_THROW(EncryptDecrypt::Decrypt("AAAA"), std::invalid_argument);
}
