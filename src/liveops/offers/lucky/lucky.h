#pragma once
#include <string>
#include "config/rows/event_offers.h"
#include "liveops/framework/copies.h"
#include "liveops/offers/event_offer.h"
#include "storage/event_offers.h"

struct LuckyCopy {
  const char* name;    // prefix of its view names
  const char* folder;  // folder of the templates
  const char* button;
  EActivityType kind;
  const char* hue;  // of the lobby button
  std::string ViewName(std::string_view role) const { return std::string(name).append(role); }
  std::string Folder() const { return std::string("Activities/").append(folder); }
};
inline constexpr LuckyCopy kLuckyCopies[] = {
    {"LuckyPack", "LuckycardGiftPack", "ButtonLuckycardGiftPack", EActivityType::OPS_EVENT_TYPE_LUCKYPACK, "purple"},
    {"LuckyPack2", "LuckycardGiftPack2", "ButtonLuckycardGiftPack2", EActivityType::OPS_EVENT_TYPE_LUCKYPACK2,
     "green"}};

// A few packs whose price is reduced by drawing a card. The player can draw up to three times, and each draw replaces
// the last. Drawing ends with the best discount or when the player accepts one. Each discount has its own shop rows,
// for the same packs in the same order.
class LuckyOffer : public EventOffer, public IInitable, public OfCopy<LuckyOffer, LuckyCopy> {
 public:
  static constexpr int32_t kDraws = 3;
  explicit LuckyOffer(const LuckyCopy& copy);
  void Init() override;
  bool IsOpen() const override;
  int32_t UnlockLevel() const override;
  bool Open(LobbyTurn turn) override;
  bool TryPop(LobbyTurn turn);  // once a day, after a level

  std::vector<int32_t> Discounts() const;  // percent, without duplicates
  int32_t Best() const;
  int32_t Discount() const;
  int32_t DrawsLeft() const;
  bool CanImproveDiscount() const;  // a discount was drawn, but the player can still draw again
  bool Draw();                      // true: the player got the best discount
  void AcceptDiscount();
  // The shop rows at the present discount, and those of the same packs at full price.
  const std::vector<int32_t>& Rows() const { return RowsAt(Discount()); }
  const std::vector<int32_t>& FullPriceRows() const { return RowsAt(0); }
  bool IsBought(int32_t row, int32_t fullPriceRow) const;

 private:
  bool AreTablesValid() const override;
  bool Sells(const Shop& row) const override;
  void Book(const IAPSuccessEvent& sale) override;
  void OnNewDay() override { Record()->todayPoped = false; }
  std::vector<const LuckyPackBase*> Levels() const;  // those for the player's group
  const std::vector<int32_t>& RowsAt(int32_t off) const;
  engine::Ref<StorageActivityLuckyPack> Record() const;
  bool fromLevel_ = false;
  EventTable<LuckyPackBase> levels_{*this, "base"};
};
