#pragma once
#include <span>
#include <string>
#include "core/item_data.h"

// Formats items for analytics events: [{"id":1,"cnt":50}]
std::string ItemsText(std::span<const ItemData> items);
