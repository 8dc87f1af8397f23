#pragma once
#include <cstdint>

// Tools for those who work on the game.

enum class InspectorSpecialVisualizer : int32_t { PrimitiveAndNull, Enum, Composite };
