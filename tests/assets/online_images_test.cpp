#include "assets/online_images.h"
#include "core/sub_system_manager.h"
#include "download_fixture.h"
#include "engine/draw/picture.h"
#include "engine/draw/texture.h"

using namespace engine;

namespace {

TEST_F(Downloads, LoadPicturesFromAnyAddressAndCacheThem) {
  for (int size : {2, 3})
    Put(std::to_string(size) + "/face.png", WritePng({size, size, std::vector<uint32_t>(size_t(size * size), ~0u)}));
  Put("text.png", "no picture");
  SubSystemManager systems;
  systems.AddGroup("test");
  auto downloads = systems.AddSubSystem<CustomDownloadSubsystem>();
  std::string heard;
  auto load = [&](const std::string& file) {
    size_t before = heard.size();
    OnlineImgManager::Instance().LoadImage(
        server_.Address() + "/files/android/new/" + file,
        OnlineImgManager::TextureResponse{this, [&](bool good, std::shared_ptr<Texture> texture) {
                                            heard += good ? std::to_string(texture->Width()) : "-";
                                          }});
    RunUntil([&] { return heard.size() > before; }, [&] { downloads->Update(0); });
  };
  for (auto file : {"2/face.png", "3/face.png", "text.png", "missing.png"}) load(file);
  std::filesystem::remove_all(folder_ + "/server");
  for (auto file : {"2/face.png", "3/face.png", "text.png"}) load(file);
  EXPECT_EQ(heard, "23--23-");
}

TEST_F(Downloads, LoadProfilePicturesOnlyForValidIds) {
  Write("server/123/picture", WritePng({2, 2, std::vector<uint32_t>(4, ~0u)}));
  auto& address = ConfigurationController::Instance().Facebook_Graph_URL;
  std::string real = std::exchange(address, server_.Address() + "/files");
  std::string heard;
  for (const char* id : {"123", "7", "", "0", "../123", "123"}) {
    size_t before = heard.size();
    FacebookPicMgr::Instance().GetFacebookPic(
        id, {this, [&](const std::string&, std::shared_ptr<Texture> texture) { heard += texture ? "+" : "-"; }});
    RunUntil([&] { return heard.size() > before; });
  }
  EXPECT_EQ(heard, "+----+");
  address = real;
}

}  // namespace
