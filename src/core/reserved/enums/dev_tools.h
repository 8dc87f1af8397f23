#pragma once
#include <cstdint>

// For developers' tools.

enum class InspectorSpecialVisualizer : int32_t { PrimitiveAndNull, Enum, Composite };
