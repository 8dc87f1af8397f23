#include "items/item_text.h"

#include "engine/data/text.h"

std::string ItemsText(std::span<const ItemData> items) {
  std::string text;
  for (auto& item : items)
    text += engine::Format(R"({0}{{"id":{1},"cnt":{2}}})", text.empty() ? "" : ",", item.id, item.cnt);
  return "[" + text + "]";
}
