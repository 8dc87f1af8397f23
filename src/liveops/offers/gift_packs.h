#pragma once
#include <cstdint>

// The shop rows that the two streak packs (gift_packs.cpp) offered last. Their windows show them.
int32_t& OfferedStartPack();
int32_t& OfferedBeginnerPack();
