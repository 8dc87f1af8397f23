#pragma once
#include <cstdint>

// Why a level ends, or would without help. The numbers are those of tables and statistics. Only screws have blockers.
enum class LevelStop : uint8_t { None, Time, Room, Left, Blocker };
