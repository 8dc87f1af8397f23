// The part of StorageManager that synchronizes the save with the server.
#include <algorithm>
#include <utility>

#include "core/device/sdk_events.h"
#include "core/services/account_service.h"
#include "core/services/analytics_service.h"
#include "engine/data/document.h"
#include "engine/data/preferences.h"
#include "engine/object/log.h"
#include "storage/common.h"
#include "storage/profile_service.h"
#include "storage/storage_manager.h"
#include "storage/uploaded.h"

using engine::Log;
using engine::LogFault;
using engine::Preferences;
using namespace SDKEvents;

namespace {
template <class E>
void Trigger(const E& event) {
  EventManager::Instance().Trigger(event);
}
std::string Flag(bool value) { return value ? "True" : "False"; }

// Returns true if the text is a save at all. Must be checked before the records are cleared to load it.
bool IsSave(const std::string& json, const std::vector<RootRecord>& roots) {
  engine::JsonReader in(json);
  if (!in.Error().empty() || !in.BeginObject()) return false;
  std::string_view name;
  while (in.NextMember(name)) {
    if (in.Next() == engine::JsonKind::Object && std::ranges::find(roots, name, &RootRecord::name) != roots.end())
      return true;
    in.Skip();
  }
  return false;
}
}  // namespace

StorageManager::Request StorageManager::StartRequest() {
  uint64_t player = GetStorage<StorageCommon>().playerId;
  // Another player has logged in, so forget the versions. If the new player's profile happened to have the same
  // version, it would be mistaken for this device's own save and be overwritten.
  if (versionsOf_ && versionsOf_ != player) SetRemoteVersions(0, 0);
  versionsOf_ = player;
  lock_ = ++lastRequest_;
  return {lock_, epoch_, player};
}
void StorageManager::EndRequest(const Request& request) {
  if (lock_ == request.id) lock_ = 0;
}
bool StorageManager::IsStale(const Request& request) const {
  return request.epoch != epoch_ || request.playerId != *GetStorage<StorageCommon>().playerId;
}

void StorageManager::GetOrCreateProfile(Answer callback) {
  if (!Account::Get().HasLogin()) return callback(false);
  Request request = StartRequest();
  ProfileServer::Get().Get(ack_,
                           {this, [=, this](const ProfileReply& reply) {
                              if (!reply.error) {
                                BiUtil::SendCommonGameEvent(BiUtil::CommonGameEventType::ProfileGetSucess);
                                EndRequest(request);
                                callback(true);
                                Trigger(ProfileFetchedEvent{});
                                return;
                              }
                              BiUtil::SendCommonGameEvent(BiUtil::CommonGameEventType::ProfileGetFailure,
                                                          reply.errorName, reply.errorMessage);
                              if (reply.error == ProfileReply::kNotExists && !IsStale(request))
                                return SendCreateProfile(request, callback);
                              EndRequest(request);
                              if (reply.error == ProfileReply::kVersionConflict && reply.profile && !IsStale(request))
                                return OnServerProfileConfict(*reply.profile, callback);
                              callback(false);
                            }});
  BiUtil::SendCommonGameEvent(BiUtil::CommonGameEventType::ProfileGetStart);
}

void StorageManager::CreateProfile(Answer callback) { SendCreateProfile(StartRequest(), std::move(callback)); }

StorageProfile StorageManager::ProfileToSend() {
  StorageProfile profile{.json = ToJson(), .version = LocalVersion()};
  // Note the save before it is sent. Otherwise, if the game were killed, the server could hold a save that this device
  // doesn't recognize. If an earlier save is still unanswered, syn_ keeps its version.
  auto unanswered = unanswered_;
  unanswered.push_back(std::to_string(*GetStorage<StorageCommon>().updatedAt));
  SetRemoteVersions(ack_, ack_ >= syn_ ? LocalVersion() : syn_, std::move(unanswered));
  SaveToLocal();
  return profile;
}

void StorageManager::SendCreateProfile(Request request, Answer callback) {
  StorageProfile profile = ProfileToSend();
  BiUtil::SendCommonGameEvent(BiUtil::CommonGameEventType::ProfileCreateStart);
  ProfileServer::Get().Create(
      profile, {this, [=, this, version = profile.version](const ProfileReply& reply) {
                  EndRequest(request);
                  if (reply.error) {
                    BiUtil::SendCommonGameEvent(BiUtil::CommonGameEventType::ProfileCreateFailure, reply.errorName,
                                                reply.errorMessage);
                    Log("create profile failed errno = " + reply.errorName + " errmsg = " + reply.errorMessage);
                    return callback(false);
                  }
                  BiUtil::SendCommonGameEvent(BiUtil::CommonGameEventType::ProfileCreateSuccess);
                  if (IsStale(request)) return callback(false);
                  SetRemoteVersions(version, syn_);
                  callback(true);
                  Trigger(ProfileCreatedEvent{});
                }});
}

void StorageManager::UploadProfile() {
  if (!Account::Get().HasLogin() || SyncLock()) return;
  Request request = StartRequest();
  StorageProfile profile = ProfileToSend();
  ProfileServer::Get().Update(profile, ack_, {this, [this, request, sent = profile.version](const ProfileReply& reply) {
                                                OnUploadEnd(request, sent, reply);
                                              }});
}
void StorageManager::OnUploadEnd(const Request& request, uint64_t sent, const ProfileReply& reply) {
  if (IsStale(request)) return EndRequest(request);
  if (!reply.error) {
    const uint64_t held = std::max(ack_, reply.profile ? reply.profile->version : 0);
    // If the server's version is ahead, raise the local one. Otherwise the changes made since would never be uploaded.
    if (held > sent) {
      storageChanges.localVersion = held + (LocalVersion() - sent);
      UploadsAwaited::Shift(held - sent);
    }
    SetRemoteVersions(held, syn_);
  }
  if (reply.error == ProfileReply::kNotExists) return SendCreateProfile(request, {});
  if (reply.error == ProfileReply::kVersionConflict && reply.profile) OnServerProfileConfict(*reply.profile);
  EndRequest(request);
}

void StorageManager::OnServerProfileConfict(const StorageProfile& server, Answer callback) {
  Log("profile conflict: remote_version=" + std::to_string(server.version) +
      " remote_version_ack=" + std::to_string(ack_) + " remote_version_local=" + std::to_string(syn_) +
      ", local_version=" + std::to_string(LocalVersion()) + " force=" + Flag(server.force));
  if (server.force) {
    bool taken = ResolveProfileConfict(server, true);
    return callback(taken);
  }
  // There is no conflict if the server holds the save that it confirmed last, or one that this device has sent but
  // whose answer was lost. The version alone doesn't show that, because another device may have continued from the same
  // one.
  engine::Document save;
  engine::Document::Parse(server.json, save);
  const int64_t updatedAt = save["StorageCommon"]["updatedAt"].Integer();
  bool sent = updatedAt ? std::ranges::count(unanswered_, std::to_string(updatedAt)) > 0 : server.version == syn_;
  if (server.version == ack_ || sent) {
    SetRemoteVersions(server.version, server.version == ack_ ? server.version : syn_);
    return callback(true);
  }
  if (callback) conflictResolvedCallbacks_.push_back(std::move(callback));
  conflict_ = std::make_unique<StorageProfile>(server);
  Trigger(ProfileConflictEvent{server});
  BiUtil::SendCommonGameEvent(BiUtil::CommonGameEventType::ProfileConflict, server.version, ack_, syn_, LocalVersion(),
                              Flag(server.force));
}

bool StorageManager::ResolveProfileConfict(const StorageProfile& given, bool useServer) {
  StorageProfile server = given;  // a copy, because `given` may be *conflict_, which is deleted below
  if (useServer && !IsSave(server.json, roots_)) {
    LogFault("the server's profile is unreadable, the device keeps its own");
    return false;
  }
  if (useServer) UploadsAwaited::GiveUp();
  auto& common = GetStorage<StorageCommon>();
  // All in one step. If the game were killed in between, it would start with one side's progress and the other side's
  // version.
  bool stored = Preferences::Get().InTransaction([&] {
    if (useServer) {
      std::string pushToken = common.firebaseInstanceId;  // belongs to the device
      uint64_t player = common.playerId;
      Clear();
      FromJson(server.json);
      storageChanges.localVersion = server.version;
      if (!pushToken.empty()) common.firebaseInstanceId = pushToken;
      // Support may have copied the progress from another account. It belongs to this player now.
      if (player && common.playerId != 0) common.playerId = player;
    } else {
      storageChanges.localVersion = std::max(LocalVersion(), server.version + 1);
      UploadsAwaited::Restart(LocalVersion());
    }
    SetRemoteVersions(server.version, server.version);
    SaveToLocal();
  });
  versionsOf_ = common.playerId;
  unsaved_ |= !stored;
  ++epoch_;
  conflict_ = nullptr;
  auto callbacks = std::move(conflictResolvedCallbacks_);
  conflictResolvedCallbacks_.clear();

  if (useServer) {
    bool clear = common.playerId == 0;
    Trigger(ProfileReplacedEvent{clear});
    BiUtil::SendCommonGameEvent(BiUtil::CommonGameEventType::ProfileReplaced, Flag(clear));
  }
  Trigger(ProfileResolvedEvent{useServer});
  BiUtil::SendCommonGameEvent(BiUtil::CommonGameEventType::ProfileConflictResolved, Flag(useServer));
  for (auto& callback : callbacks) engine::Guarded("a resolved conflict", [&] { callback(true); });
  return true;
}
void StorageManager::ResolveProfileConfictWithServer() {
  if (conflict_) ResolveProfileConfict(*conflict_, true);
}
void StorageManager::PutOffConflict() {
  if (!conflict_) return;
  conflict_ = nullptr;
  storageChanges.syncForceRemote = true;
  for (auto& callback : std::exchange(conflictResolvedCallbacks_, {}))
    engine::Guarded("a conflict that stays", [&] { callback(false); });
}

void StorageManager::ClearAll() {
  Clear();
  Preferences::Get().InTransaction([&] {
    Preferences::Get().DeleteAll();
    storageChanges.localVersion = 0;
    SetRemoteVersions(0, 0);
    SaveToLocal();
  });
  OnServerProfileConfict({.json = ToJson(), .version = 0, .force = true});
}
