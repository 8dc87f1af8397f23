#pragma once
#include <functional>
#include <memory>
#include <string>
#include <vector>
#include "engine/object/callback.h"
#include "engine/object/guard.h"
#include "storage/root.h"

struct ProfileReply;
struct StorageProfile;

// Stores the player's save. Features only change records. The manager notices the changes and writes the whole save to
// the device within about a second, and to the server within half a minute if that can be reached. SDKEvents tell what
// happens to the server's copy.
class StorageManager : public engine::Object {
 public:
  using Answer = engine::Callback<void(bool)>;

  static StorageManager& Instance();
  StorageManager();
  ~StorageManager() override;

  void Init(std::vector<RootRecord> records);  // reads the local save; the records stay for the whole run

  // Returns the root record of this class. The object is never replaced, only its contents.
  template <class T>
  T& GetStorage() const {
    return *static_cast<T*>(FindRoot(&kRootType<T>));
  }

  const std::vector<RootRecord>& Roots() const { return roots_; }

  std::string ToJson() const;
  // Returns false and changes nothing if the text isn't a save.
  bool FromJson(std::string json);
  // Returns false if the device refused it. The manager then tries again by itself.
  bool SaveToLocal();
  void SaveChanges();  // saves immediately if anything has changed, for when the game may not continue
  void ReadFromLocal();
  void Clear();
  void Reload();
  void Release();
  bool RunOnce(const std::function<void()>& callback);  // true: it ran, because this was the first time on this device
  void Update(float delta);                             // once a frame, in seconds of real time
  void UpdateStorageCommon();
  // Seconds between regular saves, on the device and on the server. Setting 0 or less has no effect.
  float LocalInterval() const { return localInterval_; }
  float RemoteInterval() const { return remoteInterval_; }
  void SetLocalInterval(float seconds) { localInterval_ = seconds > 0 ? seconds : localInterval_; }
  void SetRemoteInterval(float seconds) { remoteInterval_ = seconds > 0 ? seconds : remoteInterval_; }

  // --- the server's copy
  // Called after login. Makes sure that the server has a profile and that this device agrees with it.
  void GetOrCreateProfile(Answer callback);
  void CreateProfile(Answer callback);
  void UploadProfile();
  void OnServerProfileConfict(const StorageProfile& serverProfile, Answer callback = {});
  // Returns false if the server's profile is unreadable. The conflict then stays open, and the device keeps its save.
  bool ResolveProfileConfict(const StorageProfile& serverProfile, bool useServer);
  void ResolveProfileConfictWithServer();
  void PutOffConflict();  // if the player hasn't chosen: uploads the save again, which repeats the conflict
  void ClearAll();        // erases all that this device knows of the player

  uint64_t LocalVersion() const;                // increases with each change
  uint64_t RemoteVersionACK() const;            // the highest version that the server is known to have
  uint64_t RemoteVersionSYN() const;            // version of the first unanswered upload, if above the ACK
  bool SyncLock() const { return lock_ != 0; }  // a profile request is on its way
  bool InConflict() const { return conflict_ != nullptr; }
  bool Inited() const { return inited_; }

  engine::Guard Freeze() { return frozen_.Take(); }  // while a guard is held, the manager saves nothing by itself

 private:
  engine::Holds frozen_;
  // An answer is outdated if another player has logged in, or a conflict was resolved, since the request.
  struct Request {
    uint64_t id, epoch, playerId;
  };
  Request StartRequest();
  void EndRequest(const Request& request);
  bool IsStale(const Request& request) const;
  StorageProfile ProfileToSend();
  void SendCreateProfile(Request request, Answer callback);
  void OnUploadEnd(const Request& request, uint64_t sent, const ProfileReply& reply);

  bool HasChanges() const;
  engine::Object* FindRoot(const void* type) const;
  void SetRemoteVersions(uint64_t ack, uint64_t syn, std::vector<std::string> unanswered = {});

  std::vector<RootRecord> roots_;
  bool inited_ = false;

  bool ReadSave();

  bool keepEarlier_ = false;  // the next save first puts aside the one that this run has read
  bool unsaved_ = false;      // the last save failed
  bool refused_ = false;      // the last save failed because the disk refused it
  uint64_t lastSavedLocalVersion_ = 0;
  float localInterval_ = 1;
  float remoteInterval_ = 30;
  float localTickTime_ = 0;
  float remoteTickTime_ = 0;
  float refreshInterval_ = 1;
  float refreshTick_ = 0;

  uint64_t ack_ = 0, syn_ = 0;
  uint64_t versionsOf_ = 0;  // player to whom ack_ and syn_ belong
  // `updatedAt` of every save that was sent since the server's last answer. The server may hold any of them.
  std::vector<std::string> unanswered_;
  uint64_t lock_ = 0;  // id of the request that is on its way, 0: none
  uint64_t lastRequest_ = 0;
  uint64_t epoch_ = 0;  // increases whenever a conflict is resolved, because the save may be another one then
  std::unique_ptr<StorageProfile> conflict_;
  std::vector<Answer> conflictResolvedCallbacks_;
};

// Returns a root record of the player's save.
template <class T>
T& GetStorage() {
  return StorageManager::Instance().GetStorage<T>();
}

// Writes all that `book` changes in the save and in the device's settings to the disk immediately, either together or
// not at all. Returns false if that didn't work yet. The manager then tries again by itself.
bool BookTogether(const std::function<void()>& book);
