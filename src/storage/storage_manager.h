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

// The store of the player's save. Features change records and never save: the store sees the change and writes the
// whole save to the device within about a second, and to the server within half a minute. It tells by SDKEvents what
// becomes of the server's copy.
class StorageManager : public engine::Object {
 public:
  using Answer = engine::Callback<void(bool)>;

  static StorageManager& Instance();
  StorageManager();
  ~StorageManager() override;

  void Init(std::vector<RootRecord> records);  // reads the local save; the records stay for the whole run

  // The root record of this class. It is never replaced, only filled anew.
  template <class T>
  T& GetStorage() const {
    return *static_cast<T*>(FindRoot(&kRootType<T>));
  }

  const std::vector<RootRecord>& Roots() const { return roots_; }

  std::string ToJson() const;
  // False: no save at all, nothing has changed.
  bool FromJson(std::string json);
  // False: the device refused it; the store tries again by itself.
  bool SaveToLocal();
  void SaveChanges();  // now, if there are any: the game may never come back
  void ReadFromLocal();
  void Clear();
  void Reload();
  void Release();
  bool RunOnce(const std::function<void()>& callback);  // true: it ran, for the first time on this device
  void Update(float delta);                             // once a frame, in seconds of real time
  void UpdateStorageCommon();
  // Seconds between two regular saves, here and to the server. What isn't above 0 changes nothing.
  float LocalInterval() const { return localInterval_; }
  float RemoteInterval() const { return remoteInterval_; }
  void SetLocalInterval(float seconds) { localInterval_ = seconds > 0 ? seconds : localInterval_; }
  void SetRemoteInterval(float seconds) { remoteInterval_ = seconds > 0 ? seconds : remoteInterval_; }

  // --- the server's copy
  // After a login: the server has a profile, and this device agrees with it.
  void GetOrCreateProfile(Answer callback);
  void CreateProfile(Answer callback);
  void UploadProfile();
  void OnServerProfileConfict(const StorageProfile& serverProfile, Answer callback = {});
  // False: the server's profile is unreadable. The conflict then stays open, and the device keeps what it has.
  bool ResolveProfileConfict(const StorageProfile& serverProfile, bool useServer);
  void ResolveProfileConfictWithServer();
  void PutOffConflict();  // nobody has chosen: the next upload, which comes at once, meets it anew
  void ClearAll();        // erases all that this device knows of the player

  uint64_t LocalVersion() const;                // counts changes
  uint64_t RemoteVersionACK() const;            // the highest that the server is known to hold
  uint64_t RemoteVersionSYN() const;            // of the upload that was not answered yet
  bool SyncLock() const { return lock_ != 0; }  // a profile request is on its way
  bool InConflict() const { return conflict_ != nullptr; }
  bool Inited() const { return inited_; }

  engine::Guard Freeze() { return frozen_.Take(); }  // while anybody holds it nothing is saved, here or there

 private:
  engine::Holds frozen_;
  // An answer counts only for the player and the save that the question was about.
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

  bool sound_ = false;    // the device still holds the save as this run has read it
  bool unsaved_ = false;  // the last save failed
  bool refused_ = false;  // and that by the disk
  uint64_t lastSavedLocalVersion_ = 0;
  float localInterval_ = 1;
  float remoteInterval_ = 30;
  float localTickTime_ = 0;
  float remoteTickTime_ = 0;
  float refreshInterval_ = 1;
  float refreshTick_ = 0;

  uint64_t ack_ = 0, syn_ = 0;
  uint64_t versionsOf_ = 0;  // the player whose profile they are about
  // The saves that were sent since the last word of the server, by their `updatedAt`: it may hold any of them.
  std::vector<std::string> unanswered_;
  uint64_t lock_ = 0;  // the request that holds it
  uint64_t lastRequest_ = 0;
  uint64_t epoch_ = 0;  // of the save: raised whenever a conflict ends
  std::unique_ptr<StorageProfile> conflict_;
  std::vector<Answer> conflictResolvedCallbacks_;
};

// The player's save, by its root records.
template <class T>
T& GetStorage() {
  return StorageManager::Instance().GetStorage<T>();
}

// Whatever this changes in the save and in the device's settings reaches the disk at once and together, or not at all.
// False: not yet; the store tries again by itself.
bool BookTogether(const std::function<void()>& book);
