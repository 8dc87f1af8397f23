#pragma once
#include <set>
#include <vector>
#include "config/rows/event_offers.h"
#include "config/table.h"
#include "engine/object/event.h"
#include "engine/object/task.h"
#include "liveops/offers/event_offer.h"
#include "storage/event_offers.h"

// Packs of lives, which a player can buy once each. With each pack, their team mates get some lives, too, as a gift in
// the team's chat.
class GuildLifeController : public GlobalSystem<GuildLifeController, EventOffer>, public IInitable {
 public:
  GuildLifeController() : GlobalSystem(EActivityType::OPS_EVENT_TYPE_GUILD_LIFE_GIFT_PACK) {}
  void Init() override;
  int32_t UnlockLevel() const override { return base_.First().OpenLevel; }
  bool Shown() const override;  // there is something left to buy
  bool Open(LobbyTurn turn) override;

  using Row = GuildLifeGiftPackShop;
  std::vector<RowRef<Row>> Packs() const;  // those for the player's group
  RowRef<Row> Find(int32_t shopId) const;  // in Packs(), then in other groups, whose gifts the player can take
  RowRef<Row> Cheapest() const;            // the cheapest that the player hasn't bought; null: none
  bool IsBought(int32_t shopId) const;
  engine::Event<> Changed;  // a pack was bought

  bool PopsUp() const;  // once a day
  void OnPopped() { Record()->todayPoped = true; }
  void OnNewDay() override { Record()->todayPoped = false; }

 private:
  engine::Ref<StorageActivityGuildLife> Record() const;
  bool Sells(const Shop& row) const override;
  void Book(const IAPSuccessEvent& sale) override;
  void OnListed() override;
  void ShareAll();
  engine::Task<> Share(int32_t shopId);
  std::set<int32_t> sharing_;  // shop ids of gifts that are being sent
  EventTable<GuildLifeGiftPackBase> base_{*this, "base"};
  EventTable<Row> shop_{*this, "shop"};
};
