#pragma once
#include "liveops/exchange/growing/growing.h"
#include "liveops/framework/copies.h"
#include "liveops/framework/event_popup.h"

// Base of the windows and buttons, which exist for each variant of the event.
template <class Base>
class ExchangeWindow : public Base {
 protected:
  const ExchangeCopy& Copy() const { return CopyOf<ExchangeCopy>(*this); }
  ExchangeEvent& Exchange() const { return EventOf(Copy()); }
  LiveEvent& Event() override { return Exchange(); }
};
using ExchangePopup = ExchangeWindow<EventPopup>;

// Both first ask the server for the ranking. Without an answer, nothing opens.
void OpenGift(const ExchangeCopy& copy);
void OpenRanks(const ExchangeCopy& copy, LobbyTurn turn = {});
