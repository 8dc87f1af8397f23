#pragma once
#include <cstdint>
#include "storage/storage_services.h"

// The save's copy on the game server, as the store asks for it.
void RequestProfile(uint64_t oldVersion, StorageServices::OnReply on_reply);
void RequestCreateProfile(const StorageProfile& profile, StorageServices::OnReply on_reply);
void RequestUpdateProfile(const StorageProfile& profile, uint64_t oldVersion, StorageServices::OnReply on_reply);
