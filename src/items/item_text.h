#pragma once
#include <span>
#include <string>
#include "core/item_data.h"

// Items as the statistics have them: [{"id":1,"cnt":50}]
std::string ItemsText(std::span<const ItemData> items);
