#pragma once
#include <cstdint>

// The shop rows that the packs for streaks offered last. Their windows show them.
int32_t& OfferedStartPack();
int32_t& OfferedBeginnerPack();
