#pragma once
#include <cstdint>
#include <vector>
#include "engine/scene/node.h"

// Fills a window's UITMatchMain/SoughtToys with what its level wants to be found.
void ShowSought(engine::Ref<engine::Node> toys, const std::vector<int32_t>& sought);
