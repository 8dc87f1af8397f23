#pragma once
#include <cstdint>
#include <vector>
#include "engine/scene/node.h"

// Fills a window's part UITMatchMain/SoughtToys with the toys that the level asks for.
void ShowSought(engine::Ref<engine::Node> toys, const std::vector<int32_t>& sought);
