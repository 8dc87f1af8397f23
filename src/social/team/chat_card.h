#pragma once
#include "engine/object/callback.h"
#include "engine/scene/node.h"
#include "social/team/chat_lists.h"

// A row of the chat with a button for the other members, based on the part UIGuild/ChatCard. The member who has posted
// it can't press it.
//   FillChatCard(item, row.from, {.name = help->name, .done = 2, .of = 5, .press = {this, [=] { Send(id); }}});
struct ChatCard {
  std::string name, look;    // of the member who has posted it
  int32_t done = 0, of = 1;  // progress on its bar
  bool open = true;          // false: the button is grey
  engine::Callback<void()> press = nullptr;
};
void FillChatCard(engine::Ref<engine::Node> item, int64_t from, const ChatCard& card);
