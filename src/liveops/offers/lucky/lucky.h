#pragma once
#include <string>
#include "config/rows/event_offers.h"
#include "liveops/framework/copies.h"
#include "liveops/offers/event_offer.h"
#include "storage/event_offers.h"

struct LuckyCopy {
  const char* name;    // of its windows
  const char* folder;  // of their templates
  const char* button;
  EActivityType kind;
  const char* hue;  // of that button
  std::string ViewName(std::string_view role) const { return std::string(name).append(role); }
  std::string Folder() const { return std::string("Activities/").append(folder); }
};
inline constexpr LuckyCopy kLuckyCopies[] = {
    {"LuckyPack", "LuckycardGiftPack", "ButtonLuckycardGiftPack", EActivityType::OPS_EVENT_TYPE_LUCKYPACK, "purple"},
    {"LuckyPack2", "LuckycardGiftPack2", "ButtonLuckycardGiftPack2", EActivityType::OPS_EVENT_TYPE_LUCKYPACK2,
     "green"}};

// A few packs, whose price a drawn card brings down. Up to three draws: each replaces the one before, and the best
// discount or the player's word ends it. Each discount has shop rows of its own, in the same order.
class LuckyOffer : public EventOffer, public IInitable, public OfCopy<LuckyOffer, LuckyCopy> {
 public:
  static constexpr int32_t kDraws = 3;
  explicit LuckyOffer(const LuckyCopy& copy);
  void Init() override;
  bool IsOpen() const override;
  int32_t OpensAt() const override;
  bool Open(LobbyTurn turn) override;
  bool TryPop(LobbyTurn turn);  // once a day, after a level

  std::vector<int32_t> Discounts() const;  // percent, each once
  int32_t Best() const;
  int32_t Off() const;
  int32_t DrawsLeft() const;
  bool IsUnsettled() const;  // a discount was drawn, and may be drawn again
  bool Draw();               // true: it is the best one
  void Settle();             // the discount stays
  // The rows on sale, and those of the same packs at their full price.
  const std::vector<int32_t>& Rows() const { return RowsAt(Off()); }
  const std::vector<int32_t>& FullPriceRows() const { return RowsAt(0); }
  bool IsBought(int32_t row, int32_t fullPriceRow) const;

 private:
  bool IsSound() const override;
  bool Sells(const Shop& row) const override;
  void Book(const IAPSuccessEvent& sale) override;
  void OnNewDay() override { Kept()->todayPoped = false; }
  std::vector<const LuckyPackBase*> Levels() const;  // of the player's group
  const std::vector<int32_t>& RowsAt(int32_t off) const;
  engine::Ref<StorageActivityLuckyPack> Kept() const;
  bool fromLevel_ = false;
  EventTable<LuckyPackBase> levels_{*this, "base"};
};
