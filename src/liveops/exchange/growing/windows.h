#pragma once
#include "liveops/exchange/growing/growing.h"
#include "liveops/framework/copies.h"
#include "liveops/framework/event_popup.h"

// A window or button that knows which of the events it shows.
template <class Base>
class ExchangeWindow : public Base {
 protected:
  const ExchangeCopy& Copy() const { return CopyOf<ExchangeCopy>(*this); }
  ExchangeEvent& Exchange() const { return EventOf(Copy()); }
  LiveEvent& Event() override { return Exchange(); }
};
using ExchangePopup = ExchangeWindow<EventPopup>;

// Both ask the server for the ranks first; without them nothing opens.
void OpenGift(const ExchangeCopy& copy);
void OpenRanks(const ExchangeCopy& copy, LobbyTurn turn = {});
