#include "assets/resources.h"
#include "download_fixture.h"
#include "engine/draw/atlas_file.h"
#include "engine/draw/font.h"
#include "engine/draw/mesh.h"
#include "engine/draw/picture.h"
#include "engine/draw/solid.h"
#include "engine/files/bundle.h"
#include "engine/sound/sound.h"
#include "net/protocol/account.pb.h"
#include "net/protocol/activity.pb.h"

using namespace engine;

namespace {

// Lets the bundler build small contents that the tests write.
struct Bundler : GameFolders, Caller {
  TestAccount account;

  bool Build() {
    std::string palette;
    EXPECT_EQ(ReadFile("content/palette.txt", palette), FileResult::Done);
    Write("content/palette.txt", palette);
    const std::string inIt = "cd '" + folder_ + "' && '", bundler = BuiltContent() + "/../tools/bundler/bundler'";
    return std::system((inIt + bundler + " content . >said 2>&1").c_str()) == 0;
  }
  // Returns what the bundler has made of a file.
  std::string Made(const std::string& bundle, std::string_view name, std::string_view kind) {
    std::string bytes;
    auto made = Bundle::Open(folder_ + "/assetpack/" + bundle + ".ab");
    EXPECT_TRUE(made && made->Read(name, kind, bytes)) << name;
    return bytes;
  }
  template <class Resp, class Req>
  Resp Ask(APIManager& api, const Req& request) {
    auto outcome = Send<Req, Resp>(api, request);
    EXPECT_TRUE(RunUntil([&] { return outcome->calls > 0; }, [&] { api.Update(Time().delta); }));
    return outcome->answer.value_or(Resp());
  }
  std::vector<std::string> ResourcesOfTheEvent(const GameServer& server) {
    auto api = New<APIManager>();
    api->Init({.url = server.Address(), .secret = GameServer::kSecret});
    wire::CLogin login;
    login.set_device_id("device");
    login.set_checksum(Sha1(std::string("device") + GameServer::kSecret));
    account.token = Ask<wire::SLogin>(*api, login).token();
    account.status = LoginStatus::Login;
    auto events = Ask<wire::SGetResActivities>(*api, wire::CGetResActivities()).activities();
    if (events.size() != 1) return {};
    return {events[0].resource_path().begin(), events[0].resource_path().end()};
  }
};

// Returns a WAV file with a second of a tone as loud as it can be, in one channel.
std::string Tone(uint32_t rate) {
  std::string wav = "RIFF____WAVEfmt ";
  auto put = [&](auto number) { wav.append(reinterpret_cast<const char*>(&number), sizeof number); };
  put(16u), put(uint16_t(1)), put(uint16_t(1)), put(rate), put(rate * 2), put(uint16_t(2)), put(uint16_t(16));
  wav += "data";
  put(rate * 2);
  for (uint32_t i = 0; i < rate; ++i) put(int16_t(32767 * std::sin(float(i) * 441 * 6.2831853f / float(rate))));
  return wav;
}

std::string Glb(std::string json, const std::string& data) {
  json.resize((json.size() + 3) / 4 * 4, ' ');
  std::string glb = "glTF";
  auto put = [&](size_t number) { glb.append(reinterpret_cast<const char*>(&number), 4); };
  put(2), put(28 + json.size() + data.size()), put(json.size());
  glb += "JSON" + json;
  put(data.size()), put(0x004E4942);
  return glb + data;
}

}  // namespace

TEST_F(Bundler, BuildsEventBundlesThatTheGameDownloads) {
  Write("content/Activities/Party/Tables/prizes.json", "[1]");
  Write("content/Activities/Party2/prizes.json", "[2]");
  Write("content/Prefabs/Decoration/Area/World1/area.json", "[]");
  Write("calendar/party.json", R"({"type": "OPS_EVENT_TYPE_PARTY", "everyHours": 24, "hours": 24,
                                   "resources": ["Activities/Party"]})");
  ASSERT_TRUE(Build()) << Read("said");
  auto manifest = ::Asset::VersionInfo::Parse(Read("versionfile/Version"));
  EXPECT_EQ(manifest->GetAssetBundlesByKey("Decoration"),
            std::vector<std::string>{"prefabs/decoration/area/world1.ab"});
  EXPECT_FALSE(manifest->GetVersionItemInfo("Activities"));
  GameServer& server = StartServer();
  auto first = ResourcesOfTheEvent(server);
  ASSERT_EQ(first.size(), 1u);
  auto info = DownloadManager::Instance().DownloadInSeconds("party-7", first[0], ActivityResType::Activity);
  EXPECT_TRUE(RunUntil([&] { return info->isFinished; }));
  EXPECT_EQ(info->result, DownloadResult::Success);
  auto prizes = LoadResource<TextAsset>("Activities/Party/Tables/prizes");
  EXPECT_EQ(prizes ? prizes->Text() : "none", "[1]");

  // The bundle's name changes with its contents, so that players download it again.
  Write("content/Activities/Party/Tables/prizes.json", "[1, 2]");
  ASSERT_TRUE(Build()) << Read("said");
  auto second = ResourcesOfTheEvent(server);
  ASSERT_EQ(second.size(), 1u);
  EXPECT_NE(first, second);
}

TEST_F(Bundler, RebuildsCopiesWhenTheirOriginalChanges) {
  Write("content/Prefabs/UI/First/Box.xml", "<Node/>");
  Write("content/Prefabs/UI/Second/all.like", "Prefabs/UI/First hue=\"red\"");
  ASSERT_TRUE(Build()) << Read("said");
  const std::string before = Read("assetpack/prefabs/ui/second.ab");
  ASSERT_FALSE(before.empty());
  Write("content/Prefabs/UI/First/Box.xml", "<Node name=\"{hue:blue}\"/>");
  ASSERT_TRUE(Build()) << Read("said");
  EXPECT_NE(Read("assetpack/prefabs/ui/second.ab"), before);
}

TEST_F(Bundler, KeepsThePixelsOfPictures) {
  // Premultiplied colours, some of them half-transparent, up to the edges.
  const Picture drawn{4, 2, {0xFF0000FF, 0x80402010, 0xFFFFFFFF, 0x01010001, 0x7F7F0000, 0xFF102030, 0, 0xC0009060}};
  const Picture other{4, 2, std::vector<uint32_t>(8, 0x80204060)};
  Write("content/Textures/Wall.png", WritePng(drawn));
  Write("content/Textures/.DS_Store", "");
  Write("content/Textures/Photo.jpg", WriteJpeg(drawn));  // the build would fail if nothing were drawn
  Write("content/SpriteAtlas/OwnAtlas/Frame.svg",
        "<svg\nwidth=\"3pt\"\nheight='2px' data-slice='1,0,1,0'>"
        "<title>A$AP</title><image width='4' height='2' href='Frame.png'/></svg>");
  for (const Picture& picture : {drawn, other}) {
    Write("content/SpriteAtlas/OwnAtlas/Frame.png", WritePng(picture));
    ASSERT_TRUE(Build()) << Read("said");
    AtlasFile atlas, coarse;
    ASSERT_TRUE(AtlasFile::Read(Made("spriteatlas/ownatlas/hd", "ownatlas", "atlas"), atlas));
    ASSERT_EQ(atlas.sprites.size(), 1u) << "the picture isn't delivered a second time";
    const Sprite& frame = atlas.sprites[0];
    EXPECT_EQ(frame.size, Vec2(4, 2));
    EXPECT_EQ(frame.left, 1);
    const auto x = size_t(std::lround(frame.uv.x * float(atlas.width)));
    const auto y = size_t(std::lround(frame.uv.y * float(atlas.height)));
    for (size_t i = 0; i < 8; ++i)
      EXPECT_EQ(atlas.pixels[(y + i / 4) * size_t(atlas.width) + x + i % 4], picture.pixels[i]) << i;
    ASSERT_TRUE(AtlasFile::Read(Made("spriteatlas/ownatlas/sd", "ownatlas", "atlas"), coarse));
    EXPECT_EQ(coarse.sprites[0].size, frame.size);
  }
  Picture wall;
  ASSERT_TRUE(ReadTexture(Made("textures", "wall", "texture"), wall.width, wall.height, wall.pixels));
  EXPECT_EQ(wall.width, 4);
  EXPECT_EQ(wall.pixels, drawn.pixels);
}

TEST_F(Bundler, MakesIconsOfLooksThatAreFilesOfTheirOwn) {
  for (const char* name : {"hall_1", "hall_2", "hall2", "hallway"})
    Write(Format("content/SpriteAtlas/TownAtlas/{0}.svg", name),
          "<svg viewBox=\"0 0 9 9\"><path fill=\"$red.base\" d=\"M0 0h9v9z\"/></svg>");
  Write("content/SpriteAtlas/IconAtlas/hall.icons", "SpriteAtlas/TownAtlas hall");
  ASSERT_TRUE(Build()) << Read("said");
  AtlasFile icons;
  ASSERT_TRUE(AtlasFile::Read(Made("spriteatlas/iconatlas/hd", "iconatlas", "atlas"), icons));
  ASSERT_EQ(icons.sprites.size(), 2u);
  EXPECT_EQ(icons.sprites[0].name, "hall_1");

  Write("content/SpriteAtlas/TownAtlas/hall.solid", "<Solid looks=\"red\"><Puff hue=\"look\"/></Solid>");
  EXPECT_FALSE(Build());
  EXPECT_NE(Read("said").find("both make the picture hall_1"), std::string::npos) << Read("said");
}

TEST_F(Bundler, KeepsTheSizeAndColoursOfDrawingsFromOtherPrograms) {
  Write("content/SpriteAtlas/OwnAtlas/Coin.png", WritePng({4, 2, std::vector<uint32_t>(8, 0xFF0000FF)}));
  // 32 px wide. Its gradient is called like one of the game's.
  Write("content/SpriteAtlas/OwnAtlas/Coins.svg",
        "<svg width='8.46667mm' height='8.46667mm' viewBox='0 0 2 2' data-slice='1 1 1 1'>"
        "<linearGradient id=\"gold\"><stop stop-color='#00f'/></linearGradient>"
        "<rect width='2' height='2' fill='url(#gold)'/><image width='1' height='1' href='Coin.png'/></svg>");
  ASSERT_TRUE(Build()) << Read("said");
  AtlasFile atlas;
  ASSERT_TRUE(AtlasFile::Read(Made("spriteatlas/ownatlas/hd", "ownatlas", "atlas"), atlas));
  ASSERT_EQ(atlas.sprites.size(), 2u) << "the coin is a picture of its own, too";
  const Sprite& coins = atlas.sprites[1];
  EXPECT_NEAR(coins.size.x, 32, 0.01f);
  EXPECT_NEAR(coins.left, 16, 0.01f);
  EXPECT_EQ(coins.drawn.width, 32);
  EXPECT_GT(std::ranges::count(atlas.pixels, 0xFFFF0000), 32 * 32 / 2) << "it isn't blue";
}

TEST_F(Bundler, KeepsLoopsOfRecordingsWithoutAGap) {
  constexpr uint32_t kRate = 44100;
  Write("content/Audio/BGM/Tone.wav", Tone(kRate));
  ASSERT_TRUE(Build()) << Read("said");
  auto clip = std::static_pointer_cast<SoundClip>(SoundClip::Decode(Made("audio/bgm", "tone", "sound"), ""));
  ASSERT_TRUE(clip);
  auto& samples = clip->Samples();
  ASSERT_EQ(samples.size(), kRate * 2);
  int step = std::abs(samples[0] - samples[samples.size() - 2]);  // where it repeats
  for (size_t i = 2; i < samples.size(); ++i) step = std::max(step, std::abs(samples[i] - samples[i - 2]));
  EXPECT_LT(step, 400) << "it clicks";
  EXPECT_LT(*std::ranges::max_element(samples), 6000) << "it is louder than other music";
}

TEST_F(Bundler, MakesRecordingsEquallyLoudAtAnyRate) {
  std::vector<int> loud;
  for (uint32_t rate : {32000u, 96000u}) {
    Write("content/Audio/BGM/Tone.wav", Tone(rate));
    ASSERT_TRUE(Build()) << Read("said");
    auto clip = std::static_pointer_cast<SoundClip>(SoundClip::Decode(Made("audio/bgm", "tone", "sound"), ""));
    ASSERT_TRUE(clip);
    loud.push_back(*std::ranges::max_element(clip->Samples()));
  }
  EXPECT_NEAR(loud[0], loud[1], loud[0] / 20);

  Write("content/Audio/BGM/Tone.wav", Tone(384000));  // more than the game's format can have
  EXPECT_FALSE(Build());
  EXPECT_NE(Read("said").find("Tone.wav: sox failed"), std::string::npos) << Read("said");
}

TEST_F(Bundler, ReadsMp3FilesToTheirEnd) {
  // Silent frames without the usual note of how many there are. Judged by the size of the first one, they are ten.
  std::string mp3("\xFF\xFB\xE0\0", 4);
  mp3.resize(1044);
  for (int i = 1; i < 100; ++i) mp3.append("\xFF\xFB\x10\0", 4).append(100, '\0');
  Write("content/Audio/BGM/Tune.mp3", mp3);
  ASSERT_TRUE(Build()) << Read("said");
  auto clip = std::static_pointer_cast<SoundClip>(SoundClip::Decode(Made("audio/bgm", "tune", "sound"), ""));
  ASSERT_TRUE(clip);
  EXPECT_EQ(clip->Samples().size(), 100u * 1152 * 2);
}

TEST_F(Bundler, DeliversFontFilesAsTheyAre) {
  UseBuiltContent();
  const auto latin = LoadAsset<FontFile>("Fonts/Latin");
  ASSERT_TRUE(latin);
  Write("content/Fonts/Latin.ttf", latin->Bytes());
  ASSERT_TRUE(Build()) << Read("said");
  EXPECT_EQ(Made("fonts", "latin", "font"), latin->Bytes());
}

TEST_F(Bundler, MakesThingsOfModels) {
  // A box with sharp edges, 4 units wide and beside the origin, and a line that was forgotten beside it.
  Write("content/Toys/Box.obj", R"(mtllib Box.mtl
v 1 0 0
v 5 0 0
v 5 2 0
v 1 2 0
v 1 0 2
v 5 0 2
v 5 2 2
v 1 2 2
vn 0 0 -1
vn 0 0 1
vn 0 -1 0
vn 0 1 0
vn -1 0 0
vn 1 0 0
usemtl Red.001
f 4//1 3//1 2//1 1//1
f 5//2 6//2 7//2 8//2
f 1//3 2//3 6//3 5//3
f 8//4 7//4 3//4 4//4
usemtl Lid
f 1//5 5//5 8//5 4//5
f 2//6 3//6 7//6 6//6
v 9 9 9
l 1 9
)");
  Write("content/Toys/Box.mtl", "newmtl Lid\nKd 0.26 0.06 0.01\n");
  ASSERT_TRUE(Build()) << Read("said");
  auto box = std::static_pointer_cast<Mesh>(Mesh::Decode(Made("toys", "box", "solid"), ""));
  ASSERT_TRUE(box);
  EXPECT_EQ(box->bounds.center, Vec3());
  EXPECT_EQ(box->bounds.extents, Vec3(1, 0.5f, 0.5f));
  for (size_t level = 0; level < 4; ++level) {
    const MeshShape& shape = box->Level(level);
    EXPECT_EQ(shape.triangles.size(), 36u);
    EXPECT_EQ(shape.sharp.size(), 24u);
    for (auto& [corner, way] : shape.sharp) {
      const Vec3 at = shape.corners[corner].at;  // the outline goes around the edges without a gap
      EXPECT_LT((way - Vec3{at.x, at.y * 2, at.z * 2}).Length(), 0.01f);
    }
    for (size_t i = 0; i < shape.triangles.size(); i += 3) {
      auto corner = [&](size_t k) { return shape.corners[shape.triangles[i + k]]; };
      const Vec3 normal = corner(0).normal;
      EXPECT_GT(Dot(Cross(corner(1).at - corner(0).at, corner(2).at - corner(0).at), normal), 0);
      EXPECT_EQ(int(corner(0).hue), HueRow(normal.x == 0 ? "red" : "brown"));
    }
  }

  Write("content/Toys/Box.mtl", "newmtl Lid\nmap_Kd lid.png\n");
  EXPECT_FALSE(Build());
  EXPECT_NE(Read("said").find("Box.obj: the material \"Lid\" has a texture"), std::string::npos) << Read("said");
}

TEST_F(Bundler, FindsTheOutsideOfModelsWithoutNormals) {
  // A mirrored pyramid whose four sides share their corners.
  const char* json = R"({"asset":{"version":"2.0"},"scenes":[{"nodes":[0]}],"nodes":[{"mesh":0,"scale":[-1,1,1]}],
"meshes":[{"primitives":[{"attributes":{"POSITION":0},"indices":1}]}],"buffers":[{"byteLength":60}],
"bufferViews":[{"buffer":0,"byteLength":48},{"buffer":0,"byteOffset":48,"byteLength":12}],
"accessors":[{"bufferView":0,"componentType":5126,"count":4,"type":"VEC3","min":[-1,-1,-1],"max":[1,1,1]},
{"bufferView":1,"componentType":5121,"count":12,"type":"SCALAR"}]})";
  const Vec3 corners[]{{1, 1, 1}, {-1, -1, 1}, {-1, 1, -1}, {1, -1, -1}};
  const std::string data(reinterpret_cast<const char*>(corners), sizeof corners);
  std::string sides{0, 2, 1, 0, 1, 3, 0, 3, 2, 1, 2, 3};
  for (int time = 0; time < 2; ++time) {
    Write("content/Toys/Pyramid.glb", Glb(json, data + sides));
    ASSERT_TRUE(Build()) << Read("said");
    auto pyramid = std::static_pointer_cast<Mesh>(Mesh::Decode(Made("toys", "pyramid", "solid"), ""));
    ASSERT_TRUE(pyramid);
    const MeshShape& shape = pyramid->Level(0);
    EXPECT_EQ(shape.triangles.size(), 12u);
    for (size_t i = 0; i < shape.triangles.size(); i += 3) {
      auto at = [&](size_t k) { return shape.corners[shape.triangles[i + k]].at; };
      EXPECT_GT(Dot(Cross(at(1) - at(0), at(2) - at(0)), at(0)), 0);
    }
    std::ranges::reverse(sides);  // the second time, it is inside out
  }
}

TEST_F(Bundler, PutsFiguresWhereTheirSkeletonHoldsThem) {
  // Two upright triangles side by side. Each is on a bone of its own, but with the same name. The nodes of the
  // triangles lie on their backs, which doesn't count then.
  const char* json = R"({"asset":{"version":"2.0"},"scenes":[{"nodes":[0,1]}],
"nodes":[{"children":[2,3]},{"children":[4,5],"translation":[4,0,0]},
{"mesh":0,"skin":0,"rotation":[0.70710678,0,0,0.70710678],"name":"Head"},{"name":"Head"},
{"mesh":1,"skin":1,"rotation":[0.70710678,0,0,0.70710678],"name":"Head"},{"name":"Head"}],
"skins":[{"joints":[3],"inverseBindMatrices":3},{"joints":[5],"inverseBindMatrices":3}],
"meshes":[{"primitives":[{"attributes":{"POSITION":0,"WEIGHTS_0":1,"JOINTS_0":2}}]},
{"primitives":[{"attributes":{"POSITION":0,"WEIGHTS_0":1,"JOINTS_0":2}}]}],
"buffers":[{"byteLength":160}],
"bufferViews":[{"buffer":0,"byteLength":36},{"buffer":0,"byteOffset":36,"byteLength":48},
{"buffer":0,"byteOffset":84,"byteLength":12},{"buffer":0,"byteOffset":96,"byteLength":64}],
"accessors":[{"bufferView":0,"componentType":5126,"count":3,"type":"VEC3","min":[-1,-1,0],"max":[1,1,0]},
{"bufferView":1,"componentType":5126,"count":3,"type":"VEC4"},
{"bufferView":2,"componentType":5121,"count":3,"type":"VEC4"},
{"bufferView":3,"componentType":5126,"count":1,"type":"MAT4"}]})";
  const float data[40]{-1, -1, 0, 1, -1, 0, 0, 1, 0,           // corners
                       1,  0,  0, 0, 1,  0, 0, 0, 1, 0, 0, 0,  // weights
                       0,  0,  0,                              // bones
                       1,  0,  0, 0, 0,  1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1};
  Write("content/Toys/Figures.glb", Glb(json, {reinterpret_cast<const char*>(data), sizeof data}));
  ASSERT_TRUE(Build()) << Read("said");
  auto figures = std::static_pointer_cast<Mesh>(Mesh::Decode(Made("toys", "figures", "solid"), ""));
  ASSERT_TRUE(figures);
  EXPECT_NEAR(figures->bounds.extents.x, 3 * figures->bounds.extents.y, 0.01f);
}

TEST_F(Bundler, RefusesInvalidContentFiles) {
  struct {
    const char *file, *text, *fault;
  } cases[] = {
      {"Activities/My_Party/a.json", "[]", "event folders can't have '_' in their names"},
      {"Prefabs/Hd/a.xml", "<Node/>", "only atlases can have folders named 'hd' and 'sd'"},
      {"Configs/a.json", "[", "Configs"},
      {"Configs/a.exe", "", "unknown file type"},
      {"Textures/a.png", "version", "a.png: damaged"},
      {"SpriteAtlas/A/a.svg", R"(<svg viewBox="0 0 1 1"><image href="b.png"/></svg>)", "a.svg: shows b.png"},
      {"SpriteAtlas/A/a.svg", R"(<svg viewBox="0 0 21000 29700"/>)", "a.svg: would be 21000 x 29700 units large"},
      {"SpriteAtlas/A/a.svg", R"(<svg viewBox="0 0 1 1" data-scale="x"/>)", "a.svg: data-scale must be a number"},
      {"SpriteAtlas/A/a.svg", R"(<svg viewBox="0 0 4 4" data-hues="red red"><path d="M0 0h4v4z"/></svg>)",
       "both make the picture a_red"},
      {"SpriteAtlas/A/a.obj", "v 0 0 0\nv 90 0 0\nv 0 90 0\nf 1 2 3\n", "export drawings in px and models in metres"},
      {"Audio/a.wav", "version", "a.wav: damaged"},
      {"Fonts/a.ttf", "version", "a.ttf: damaged"},
      {"Toys/a.glb", "glTF", "a.glb: not a valid model"},
      {"Toys/a.obj", "# nothing but a comment", "a.obj: the model is empty"},
      {"Toys/a.obj", "mtllib b.mtl\n", "a.obj: takes its colours from b.mtl"},
      {"Toys/a.obj", "v 0 0 0 1 0 0\nv 1 0 0 1 0 0\nv 0 1 0 1 0 0\nf 1 2 3\n", "a.obj: has vertex colours"},
      {"Toys/a.solid", "<Solid><Puff/><Pufff/></Solid>", "a.solid: not a valid solid"},
      {"Toys/a.solid", R"(<Solid><Dots ring="1 0 100" size=".05 .05 .05"/></Solid>)", "use fewer, larger parts"},
  };
  for (auto& c : cases) {
    Write(std::string("content/") + c.file, c.text);
    EXPECT_FALSE(Build());
    EXPECT_NE(Read("said").find(c.fault), std::string::npos) << Read("said");
    std::filesystem::remove_all(folder_ + "/content");
  }
}
