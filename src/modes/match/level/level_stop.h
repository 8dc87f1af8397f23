#pragma once
#include <cstdint>

// Why a level ends, or would without a continue. Tables and statistics use these numbers. Only screws have blockers.
enum class LevelStop : uint8_t { None, Time, Room, Left, Blocker };
