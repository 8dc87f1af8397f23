// Tests the folder in which the game server keeps its state.
#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>

#include <filesystem>
#include <fstream>

#include "net/protocol/others.pb.h"
#include "net/protocol/profile.pb.h"
#include "server_fixture.h"

namespace {

// Two servers would overwrite each other's saves.
TEST_F(ServerTest, SecondServerOfAFolderExitsAtOnce) {
  Begin("--ping 8000");  // a server of its own
  const std::string start = "timeout 10 node server/server.js --secret any --data " + server->Folder();
  FILE* second = popen(start.c_str(), "r");
  char line[100] = "";
  EXPECT_TRUE(fgets(line, sizeof line, second));
  EXPECT_EQ(pclose(second), 0) << "the second server must exit without an error";
  EXPECT_EQ(line, "ready " + server->Address() + "\n");
  server->Stop();  // as a crash would: that frees the folder
  server->Start();
  Login();
}

TEST_F(ServerTest, EndsWhenTheLastGameHasClosed) {
  const std::string file = testing::TempDir() + "games-" + std::to_string(getpid());
  int games[2];
  for (int& game : games) {
    game = open(file.c_str(), O_CREAT | O_RDWR | O_CLOEXEC, 0600);
    ASSERT_EQ(flock(game, LOCK_SH), 0);
  }
  Begin("--games " + file);
  close(games[0]);
  usleep(200000);
  EXPECT_FALSE(server->HasEnded());
  close(games[1]);
  EXPECT_TRUE(Until([&] { return server->HasEnded(); }));
  std::filesystem::remove(file);
}

// Requests get an error while the disk is full, and none any more once there is space.
TEST_F(ServerTest, SurvivesAFullDisk) {
  Begin("--ping 8000");  // a server of its own
  Login();
  server->FillDisk(true);
  wire::CCreateProfile create;
  create.mutable_profile()->set_json("{}");
  create.mutable_profile()->set_version(3);
  for (int time = 0; time < 2; ++time) EXPECT_EQ(Ask<wire::SCreateProfile>(create).code, wire::UNKNOWN_ERROR);
  server->FillDisk(false);
  EXPECT_EQ(Ask<wire::SHeartBeat>(wire::CHeartBeat()).code, 0);
  server->Stop();
  server->Start();
  EXPECT_EQ(Ask<wire::SCreateProfile>(create).code, 0);
  wire::CUpdateProfile update;
  update.set_old_version(3);
  update.mutable_profile()->set_json(std::string(8'000'000, 'x'));
  EXPECT_EQ(Ask<wire::SUpdateProfile>(update).code, wire::PARAMETER_ERROR) << "a save of 8 MB must be refused";
}

// Earlier versions of the server kept everything in state.json.
TEST_F(ServerTest, ImportsTheStateOfAnEarlierVersion) {
  Begin("--ping 8000");  // a server of its own
  server->Stop();
  const std::string state = server->Folder() + "/state";
  for (const char* file : {".db", ".db-wal"}) std::filesystem::remove(state + file);
  std::ofstream(state + ".json")
      << R"({"players": {"10005": {"id": "10005", "refresh": "known", "refresh_device": "any",
    "profile": {"json": "{\"coins\": 7}", "version": "3"}}}, "devices": {}, "tokens": {}, "next": {"player": 10005}})";
  refreshToken = "known";
  for (int time = 0; time < 2; ++time) {
    server->Start();
    EXPECT_EQ(Login(refreshToken), 10005u);
    wire::CGetProfile get;
    get.set_old_version(3);
    EXPECT_EQ(Ask<wire::SGetProfile>(get).answer->profile().json(), R"({"coins": 7})");
    server->Stop();
  }
  EXPECT_TRUE(std::filesystem::exists(state + ".json.old"));
}

TEST_F(ServerTest, KeepsADamagedStateAndStartsWithANewOne) {
  Begin("--ping 8000");  // a server of its own
  Login();
  server->Stop();
  const std::string state = server->Folder() + "/state.db";
  std::filesystem::remove(state + "-wal");
  std::ofstream(state) << std::string(10'000, 'x');
  server->Start();
  Login();
  EXPECT_EQ(std::filesystem::file_size(state + ".unreadable"), 10'000u);
}

}  // namespace
