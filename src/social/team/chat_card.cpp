#include "social/team/chat_card.h"

#include <algorithm>

#include "engine/data/text.h"
#include "engine/ui/button.h"
#include "engine/ui/label.h"
#include "social/player_look.h"

using namespace engine;

void FillChatCard(Ref<Node> item, int64_t from, const ChatCard& card) {
  ShowPlayer(item, from, card.name, card.look);
  auto bar = item->FindDeep("Bar");
  bar->Get<Slider>()->SetValue(std::clamp(float(card.done) / float(std::max(1, card.of)), 0.f, 1.f));
  bar->Find<Label>("Text")->SetText(Format("{0}/{1}", card.done, card.of));
  auto button = item->FindDeep("CardButton")->Get<Button>();
  button->node()->SetActive(!IsMe(from));
  button->SetInteractable(card.open);
  button->Clicked.Clear();
  button->Clicked.Add(card.press);
}
