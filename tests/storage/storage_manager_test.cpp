/*
 * Checks when the store saves to disk, how it survives kills, full disks and damaged saves, and
 * how it agrees with a server on whose progress counts. A Session stands for one run of the game,
 * and a second Session in a test is the next run, which finds what the first one left in the
 * Preferences. Uploads and logins wait in the session's requests until Reply answers the oldest,
 * and Told returns the messages since the last call. Time passes for the store through Update, so
 * tests wait 31 seconds without delay.
 */
#include "storage/storage_manager.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <signal.h>
#include <sys/resource.h>
#include <sys/wait.h>
#include <unistd.h>

#include <filesystem>

#include "engine/data/preferences.h"
#include "engine/object/loop.h"
#include "engine/scene/node.h"
#include "storage/common.h"
#include "storage/currency.h"
#include "storage/match.h"
#include "storage/storage_sub_system.h"
#include "test_world.h"
#include "tests/scripted_platform.h"

using engine::New;
using engine::Platform;
using engine::Preferences;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

struct Session : TestWorld {
  // A save without an entry for coins counts as 0. Reading must not add the entry, as that would
  // be a change.
  int32_t Coins() {
    auto coins = store.GetStorage<StorageCurrency>().userResourceDic.Get(201);
    return coins ? coins->GetValue() : 0;
  }
  void SetCoins(int32_t count) { store.GetStorage<StorageCurrency>().userResourceDic.GetOrAdd(201)->SetValue(count); }
};

// Preferences are opened in the constructor, before a test can make its Session, and closed before
// their folder is removed. Each test gets its own platform, so a changed network or version
// doesn't leak into the next.
struct StorageTest : testing::Test {
  std::filesystem::path folder = std::filesystem::temp_directory_path() / ("storage" + std::to_string(getpid()));
  std::string file = folder / "preferences";
  StorageTest() {
    Platform::Use(New<engine::ScriptedPlatform>());
    std::filesystem::create_directories(folder);
    Preferences::Open(file);
  }
  ~StorageTest() override {
    Preferences::Open("");
    std::filesystem::remove_all(folder);
  }
  // Closes the store before forking. Its thread doesn't exist in the child, but a lock that it held would stay locked
  // there.
  static pid_t Split() {
    // Parent and child both come back without an open file and have to call Open themselves.
    Preferences::Open("");
    return fork();
  }
};

TEST_F(StorageTest, SavesChangesWithinASecondAndImportantOnesImmediately) {
  Session run;
  auto& store = run.store;
  store.Update(0.9f);
  store.Update(0.2f);  // refreshes the common record, which is a change
  store.Update(1.1f);
  auto saved = [&] { return !Preferences::Get().GetText("StorageData").empty(); };
  ASSERT_TRUE(saved());
  // Deleting the text makes the next save visible, as the key can only return through a new one.
  auto forget = [&] { Preferences::Get().Delete("StorageData"); };
  forget();
  store.Update(1.5f);
  EXPECT_FALSE(saved()) << "nothing had changed";
  store.GetStorage<StorageTMatch>().mainLevelFailCnt = 5;
  // The 1.5 seconds before the change count too, so no further wait is needed.
  store.Update(0);
  EXPECT_TRUE(saved()) << "changes are saved once a second has passed";
  forget();
  // Coins are important enough to be saved without waiting, so only the freeze can hold them back.
  run.SetCoins(7);
  auto frozen = store.Freeze();
  store.Update(5);
  EXPECT_FALSE(saved()) << "nothing is saved while saving is frozen";
  frozen.Release();
  // Saving must not raise the version itself, or each save would call for another.
  uint64_t version = store.LocalVersion();
  store.Update(0);
  EXPECT_TRUE(saved());
  EXPECT_EQ(store.LocalVersion(), version);

  Session next;
  EXPECT_EQ(next.Coins(), 7);
  EXPECT_EQ(next.store.LocalVersion(), version);
  EXPECT_EQ(next.store.GetStorage<StorageCommon>().updatedAt, uint64_t(Platform::Get().NowMs()));
}

TEST_F(StorageTest, KilledGameLeavesAConsistentSaveAndVersion) {
  int pipes[2];
  ASSERT_EQ(pipe(pipes), 0);
  pid_t child = Split();
  if (child == 0) {
    Preferences::Open(file);
    Session run;
    for (int32_t i = 1;; ++i) {
      run.SetCoins(i);
      // Setting the field is itself a change, so the version moves on to the number being stored:
      // at version 9, 10 is written and the version becomes 10. A save whose contents and version
      // come from different moments would show a mismatch.
      uint64_t level = run.store.LocalVersion() + 1;
      run.store.GetStorage<StorageCommon>().revenueUSDCents = level;
      run.store.Update(0);
      // Reported only after Update has returned, so a number that the parent reads must already be
      // on disk.
      if (write(pipes[1], &i, sizeof i) < 0) _exit(1);
    }
  }
  int32_t saved = 0;
  while (saved < 50) ASSERT_EQ(read(pipes[0], &saved, sizeof saved), ssize_t(sizeof saved));
  kill(child, SIGKILL);
  waitpid(child, nullptr, 0);
  // The parent's own copy of the writing end has to go, or the loop below would never see the end
  // of the pipe.
  close(pipes[1]);
  // Fetches what the child reported before it died, so that the last number is the one compared.
  while (read(pipes[0], &saved, sizeof saved) > 0) {
  }
  close(pipes[0]);
  Preferences::Open(file);
  Session run;
  EXPECT_GE(run.Coins(), saved);
  // The child may have been killed after saving the next count but before reporting it.
  EXPECT_LE(run.Coins(), saved + 1);
  EXPECT_EQ(run.store.GetStorage<StorageCommon>().revenueUSDCents, run.store.LocalVersion());
}

TEST_F(StorageTest, SavingIsRetriedAfterAFullDisk) {
  pid_t child = Split();
  if (child == 0) {
    Preferences::Open(file);
    Session run;
    run.SetCoins(1);
    if (!run.store.SaveToLocal()) _exit(1);
    const std::string first = Preferences::Get().GetText("StorageData");
    // By default this signal ends a process that exceeds its file size limit. If it is ignored,
    // the write fails with an error instead, like on a full disk.
    signal(SIGXFSZ, SIG_IGN);
    // Only the soft limit is one byte. The hard limit stays open, so the limit can be raised again
    // below.
    rlimit limit{1, RLIM_INFINITY};
    setrlimit(RLIMIT_FSIZE, &limit);
    run.SetCoins(2);
    run.store.Update(0);
    run.store.Update(1.5f);
    // The player is told once, although saving was tried twice.
    if (run.Told() != std::vector<std::string>{"the disk is full"}) _exit(3);
    // A second Preferences object reads the file itself, not what the open one holds in memory.
    if (Preferences(file).GetText("StorageData") != first) _exit(2);  // what the next run would find
    limit.rlim_cur = RLIM_INFINITY;
    setrlimit(RLIMIT_FSIZE, &limit);
    // The failed save must still be pending, though no new change asks for it.
    run.store.Update(1.5f);  // nothing has changed since
    // Leaves without running the test framework's exit code in the copied process. Each exit
    // status names the check that failed.
    _exit(0);
  }
  int status = 0;
  waitpid(child, &status, 0);
  EXPECT_EQ(status, 0);
  Preferences::Open(file);
  EXPECT_EQ(Session().Coins(), 2);
}

TEST_F(StorageTest, DamagedSaveIsPutAsideAndNeverUploaded) {
  for (std::string damaged : {"", "%%%", "AAAA", "c2l4dGVlbiBsZXR0ZXJzLg=="}) {
    {
      Session run;
      run.SetCoins(3);
      run.store.SaveToLocal();
    }
    Preferences::Get().SetText("StorageData", damaged);
    Session run;
    EXPECT_EQ(run.Coins(), 0);
    // All versions start from zero again, so the empty state isn't taken for a newer version of
    // the player's save.
    EXPECT_EQ(run.store.LocalVersion(), 0u);
    EXPECT_EQ(run.store.RemoteVersionACK(), 0u);
    EXPECT_EQ(run.store.RemoteVersionSYN(), 0u);
    // The unreadable text is kept under its own key and not overwritten by the fresh start.
    EXPECT_EQ(Preferences::Get().GetText("StorageDataDamaged"), damaged);
  }
}

TEST_F(StorageTest, DamagedSaveFallsBackToThePreviousRun) {
  uint64_t version = 0;
  for (int coins : {3, 4, 5}) {
    Session run;
    // Read before the run changes anything, so after the loop it is the version that the last run
    // started with.
    version = run.store.LocalVersion();
    run.SetCoins(coins);
    run.store.SaveToLocal();
    run.SetCoins(coins * 10);
    run.store.SaveToLocal();
  }
  auto& preferences = Preferences::Get();
  const std::string sound = preferences.GetText("StorageData");
  // Tries about forty places spread over the text.
  for (size_t at = 0; at < sound.size(); at += sound.size() / 40) {
    std::string flipped = sound;
    flipped[at] = flipped[at] == 'A' ? 'B' : 'A';
    preferences.SetText("StorageData", flipped);
    Session run;
    // The last run found 40 and saved 5 and 50. A damaged save brings back what that run had
    // started with, not one of its own saves.
    ASSERT_EQ(run.Coins(), 40) << at;
    ASSERT_EQ(run.store.LocalVersion(), version);
    ASSERT_EQ(preferences.GetText("StorageDataDamaged"), flipped);
  }
}

TEST_F(StorageTest, UploadsChangesWhenTheServerCanBeReached) {
  Session run;
  auto& store = run.store;
  auto& requests = run.requests;
  Platform::Get().reach = engine::Reach::None;
  run.SetCoins(5);
  store.Update(31);
  EXPECT_THAT(requests, IsEmpty());
  Platform::Get().reach = engine::Reach::Local;
  // The 31 seconds without a network still count, so the upload starts as soon as the server can
  // be reached, even if only by a local network.
  store.Update(0);
  ASSERT_EQ(requests.size(), 1u);
  uint64_t sent = requests[0].profile.version;
  EXPECT_EQ(requests[0].oldVersion, 0u);
  EXPECT_EQ(sent, store.RemoteVersionSYN());
  store.GetStorage<StorageCommon>().extensions.Set("a", "b");  // asks for an upload
  store.Update(31);
  ASSERT_EQ(requests.size(), 1u) << "only one upload runs at a time";
  run.Reply(sent);
  EXPECT_EQ(store.RemoteVersionACK(), sent);
  // The upload that had to wait for the first one starts now.
  store.Update(0);
  ASSERT_EQ(requests.size(), 1u);
  // The answer is lost; the next upload keeps the version that the server may hold.
  uint64_t lost = requests[0].profile.version;
  run.Reply({.error = 7});
  run.SetCoins(6);
  store.Update(31);
  ASSERT_EQ(requests.size(), 1u);
  EXPECT_EQ(requests[0].oldVersion, sent);
  EXPECT_EQ(store.RemoteVersionSYN(), lost);
  // The server refuses the base version, but what it holds is the save whose answer was lost. The
  // store has to accept it as its own and not ask the player.
  run.Reply({.error = 50, .profile = StorageProfile{.version = lost}});
  EXPECT_EQ(store.RemoteVersionACK(), lost);
  EXPECT_FALSE(store.InConflict());
  EXPECT_THAT(run.Told(), IsEmpty());
}

TEST_F(StorageTest, KnowsItsOwnSaveAfterSeveralLostAnswers) {
  Session run;
  StorageProfile sent;
  for (int coins = 5; coins < 8; ++coins) {
    run.SetCoins(coins);
    run.store.Update(31);
    ASSERT_EQ(run.requests.size(), 1u);
    // The third upload stays unanswered here, so the refusal below belongs to it, while the server
    // holds the second save. Remembering only the latest upload would make this look like another
    // device's progress.
    if (coins == 7) break;
    sent = run.requests[0].profile;
    run.Reply({.error = 7});
  }
  run.Reply({.error = 50, .profile = sent});  // the second one had arrived
  EXPECT_THAT(run.Told(), IsEmpty());
  EXPECT_EQ(run.store.RemoteVersionACK(), sent.version);
  run.store.Update(31);
  ASSERT_EQ(run.requests.size(), 1u) << "the third save is uploaded again";
}

TEST_F(StorageTest, KeepsUploadingIfTheServersVersionIsHigher) {
  Session run;
  run.SetCoins(5);
  run.store.Update(31);
  // Changed while the upload was on its way, so the answer mustn't mark this change as uploaded.
  run.SetCoins(6);
  run.Reply(1000);
  EXPECT_EQ(run.store.RemoteVersionACK(), 1000u);
  run.store.Update(31);
  // Local versions must move past the server's 1000, or the new coins would seem older than what
  // is there.
  ASSERT_EQ(run.requests.size(), 1u);
  EXPECT_EQ(run.requests[0].oldVersion, 1000u);
}

TEST_F(StorageTest, CreatesTheProfileIfTheServerHasNone) {
  Session run;
  run.SetCoins(5);
  run.store.GetOrCreateProfile(run.Asker());
  run.Reply({.error = 49});
  uint64_t version = run.requests.at(0).profile.version;
  run.SetCoins(6);
  // An answer with version 0 confirms the version that was sent, not the current one, which the
  // new coins have raised since.
  run.Reply(0);
  EXPECT_THAT(run.Told(), ElementsAre("yes", "created"));
  EXPECT_EQ(run.store.RemoteVersionACK(), version);
  EXPECT_FALSE(run.store.SyncLock());
}

TEST_F(StorageTest, NewPlayerGetsNoConflictWithTheirOwnProfile) {
  StorageProfile made;
  {
    Session run;
    run.SetCoins(5);
    run.store.GetOrCreateProfile(run.Asker());
    run.Reply({.error = 49});
    made = run.requests.at(0).profile;  // arrives, but the game is killed before the answer
  }
  Session next;
  EXPECT_EQ(next.Coins(), 5);
  next.SetCoins(6);
  next.store.GetOrCreateProfile(next.Asker());
  // The save from the last run must be enough to recognize the profile, since nothing in memory
  // survived the kill.
  next.Reply({.error = 50, .profile = made});
  EXPECT_THAT(next.Told(), ElementsAre("yes"));
}

struct ConflictTest : StorageTest {
  std::string server;  // another device's progress
  // Takes the JSON straight from the store instead of saving it, so the test's own Session doesn't
  // begin with this progress. The other token marks it as another device's.
  void SetUp() override {
    Session other;
    other.SetCoins(900);
    other.store.GetStorage<StorageCommon>().playerId = 12;
    other.store.GetStorage<StorageCommon>().firebaseInstanceId = "other";
    other.store.GetStorage<StorageCommon>().updatedAt = 1;
    server = other.store.ToJson();
  }
};

TEST_F(ConflictTest, PlayerCanChooseTheServersProgress) {
  Session run;
  run.SetCoins(5);
  run.store.GetStorage<StorageCommon>().firebaseInstanceId = "mine";
  run.store.GetOrCreateProfile(run.Asker());
  run.Reply({.error = 50, .profile = StorageProfile{.json = server, .version = 70}});
  EXPECT_THAT(run.Told(), ElementsAre("conflict 70"));
  // Nothing is uploaded while the player has yet to choose, as that could overwrite the server's
  // progress.
  run.store.Update(40);
  EXPECT_THAT(run.requests, IsEmpty());

  // Progress that is cut off or empty is refused before anything is replaced, so the device keeps
  // its coins and the conflict stays open.
  EXPECT_FALSE(run.store.ResolveProfileConfict({.json = server.substr(0, 500), .version = 70}, true));
  EXPECT_FALSE(run.store.ResolveProfileConfict({.json = "{}", .version = 70}, true));
  EXPECT_EQ(run.Coins(), 5);
  EXPECT_TRUE(run.store.InConflict());
  EXPECT_THAT(run.Told(), IsEmpty());

  run.store.ResolveProfileConfictWithServer();
  EXPECT_THAT(run.Told(), ElementsAre("replaced", "the server's", "yes"));
  Session next;
  // The next run shows that the choice was saved at once. The version is one above the server's
  // 70, so another upload follows.
  for (Session* r : {&run, &next}) {
    EXPECT_EQ(r->Coins(), 900);
    EXPECT_EQ(r->store.GetStorage<StorageCommon>().firebaseInstanceId, "mine");
    EXPECT_EQ(r->store.LocalVersion(), 71u) << "the device's own token has to be uploaded";
    EXPECT_EQ(r->store.RemoteVersionACK(), 70u);
  }
}

TEST_F(ConflictTest, PlayerCanKeepTheDevicesProgress) {
  Session run;
  run.SetCoins(5);
  run.store.Update(31);
  run.Reply({.error = 50, .profile = StorageProfile{.json = server, .version = 70}});
  EXPECT_TRUE(run.store.ResolveProfileConfict({.json = server, .version = 70}, false));
  EXPECT_THAT(run.Told(), ElementsAre("conflict 70", "the device's"));
  // The device goes one past the server's version and names 70 as its base, which the server can
  // accept as a change to what it holds.
  EXPECT_EQ(run.store.LocalVersion(), 71u);
  run.store.Update(31);
  ASSERT_EQ(run.requests.size(), 1u);
  EXPECT_EQ(run.requests[0].oldVersion, 70u);
  EXPECT_EQ(run.Coins(), 5);
}

TEST_F(ConflictTest, LateAnswersChangeNothing) {
  Session run;
  run.SetCoins(5);
  run.store.Update(31);
  run.store.OnServerProfileConfict({.json = server, .version = 3, .force = true}, run.Asker());
  EXPECT_THAT(run.Told(), ElementsAre("replaced", "the server's", "yes"));
  // Answers the upload sent before the replacement. Its version 500 must not override the 3 that
  // came with the server's progress.
  run.Reply(500);
  EXPECT_EQ(run.store.RemoteVersionACK(), 3u);
  EXPECT_FALSE(run.store.SyncLock());

  run.SetCoins(6);
  run.store.Update(31);
  run.store.GetStorage<StorageCommon>().playerId = 13;  // somebody else logs in
  run.store.GetOrCreateProfile(run.Asker());
  // This answers the other player's upload, which is older than the login, so the lock has to
  // stay.
  run.Reply(600);
  EXPECT_TRUE(run.store.SyncLock()) << "the new player's request isn't answered yet";
  // By chance, this player's profile has the same version as the other player's.
  EXPECT_EQ(run.requests.at(0).oldVersion, 0u);
  // Versions can only be compared for the same player, so the equal 3 proves nothing here.
  run.Reply({.error = 50, .profile = StorageProfile{.version = 3}});
  EXPECT_THAT(run.Told(), ElementsAre("conflict 3"));
}

TEST_F(ConflictTest, AcceptsProgressCopiedFromAnotherAccount) {
  Session run;
  run.store.GetStorage<StorageCommon>().playerId = 7;
  run.store.OnServerProfileConfict({.json = server, .version = 3, .force = true});
  // The copied progress carries player 12 inside, which must not make the store take player 7 for
  // a new one at the next login.
  EXPECT_EQ(run.Coins(), 900);
  run.store.GetStorage<StorageCommon>().playerId = 7;  // the next login
  run.store.GetOrCreateProfile(run.Asker());
  EXPECT_EQ(run.requests.at(0).oldVersion, 3u) << "the version is kept, because the player is the same";
}

TEST_F(ConflictTest, SameVersionFromAnotherDeviceIsAConflict) {
  Session run;
  run.SetCoins(5);
  run.store.Update(31);
  const uint64_t version = run.requests.at(0).profile.version;
  run.Reply({.error = 7});
  run.store.Update(31);
  // An equal version number isn't enough to recognize an own save: the contents come from another
  // device.
  run.Reply({.error = 50, .profile = StorageProfile{.json = server, .version = version}});
  EXPECT_THAT(run.Told(), ElementsAre("conflict " + std::to_string(version)));
}

TEST_F(ConflictTest, LostAnswerIsNotAConflict) {
  Session run;
  run.store.OnServerProfileConfict({.json = server, .version = 3, .force = true});
  // Drops the messages of the forced replacement, so that only the login's are checked.
  run.Told();
  run.store.GetOrCreateProfile(run.Asker());
  run.Reply({.error = 50, .profile = StorageProfile{.version = 3}});
  EXPECT_THAT(run.Told(), ElementsAre("yes")) << "the login continues";
}

TEST_F(StorageTest, ClearAllErasesSaveAndPreferences) {
  Session run;
  run.SetCoins(5);
  Preferences::Get().SetInt("something else", 1);
  run.store.ClearAll();
  EXPECT_THAT(run.Told(), ElementsAre("replaced, no player", "the server's"));
  EXPECT_FALSE(Preferences::Get().Has("something else"));
  Session next;
  EXPECT_EQ(next.Coins(), 0);
  EXPECT_EQ(next.store.LocalVersion(), 0u);
}

TEST_F(StorageTest, SubsystemSavesEvenWhileGameTimeIsPaused) {
  Session keys;
  // The temporary object is gone after this line, so saving has to go on without it.
  StorageSubSystem().Init();
  GetStorage<StorageCommon>().deviceId = "a device";
  engine::SetTimeScale(0);
  engine::Step(0.01);
  // The scale is global and has to be restored for the tests that follow.
  engine::SetTimeScale(1);
  EXPECT_TRUE(Preferences::Get().Has("StorageData"));
}

TEST_F(StorageTest, SavesChangesWhenTheGameIsPausedOrClosed) {
  Session keys;
  StorageSubSystem saves;
  saves.Init();
  // Saves what is already pending, so that only the changes made below can cause a save.
  StorageManager::Instance().SaveToLocal();
  // Deletes the save, lets the game pause or quit, and tells whether a save was written by then.
  auto saved = [&](auto leave) {
    Preferences::Get().Delete("StorageData");
    leave();
    return Preferences::Get().Has("StorageData");
  };
  auto& match = GetStorage<StorageTMatch>();
  match.mainLevelFailCnt = 5;
  EXPECT_TRUE(saved([] { engine::NotifyPause(true); }));
  EXPECT_FALSE(saved([] { engine::NotifyPause(true); })) << "nothing had changed";
  match.mainLevelFailCnt = 6;
  EXPECT_TRUE(saved([] { engine::NotifyQuit(); }));
  match.mainLevelFailCnt = 7;
  auto frozen = StorageManager::Instance().Freeze();
  EXPECT_FALSE(saved([] { engine::NotifyQuit(); })) << "nothing is saved while saving is frozen";
  frozen.Release();
  // Changes by listeners that were added later, and write only when they hear of the pause, are saved as well.
  Platform::Get().Paused.Add({&saves, [&](bool) { match.mainLevelFailCnt = 8; }});
  // Saving must come after the other listeners have heard of the pause, whatever the order in
  // which they were added.
  EXPECT_TRUE(saved([] { engine::NotifyPause(true); }));
}

TEST_F(StorageTest, RefreshesTheCommonRecordAtGrowingIntervals) {
  Platform::Get().memoryMb = 4096;
  Platform::Get().versionCode = 7;
  Session run;
  run.attribution = {.network = "a network"};
  std::vector<int> seconds;
  for (int second = 1; second < 260; ++second) {
    // Each refresh asks for the attribution once, so this count shows in which second it happened.
    int before = run.attributionAsked;
    run.store.Update(1);
    if (run.attributionAsked > before) seconds.push_back(second);
  }
  // The wait doubles from 1 to 64 seconds and then stays. A refresh comes in the first whole
  // second after the wait is over, so the gaps are 3, 5, 9, 17, 33, 65 and again 65.
  EXPECT_THAT(seconds, ElementsAre(2, 5, 10, 19, 36, 69, 134, 199));
  auto& common = run.store.GetStorage<StorageCommon>();
  EXPECT_EQ(common.adjustId, "id 1");
  EXPECT_EQ(common.marketing.network, "a network");
  EXPECT_EQ(common.deviceMemory, "4096");
  Platform::Get().versionCode = 8;
  run.store.UpdateStorageCommon();
  EXPECT_THAT(run.Told(), ElementsAre("7 to 8"));
}

}  // namespace
