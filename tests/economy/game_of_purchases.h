#pragma once
#include <functional>
#include <map>
#include <string>
#include <vector>

#include "core/services/account_service.h"
#include "core/services/currency_service.h"
#include "storage/profile_service.h"
#include "tests/play/player.h"

struct IAPSuccessEvent;

// The game server's side of payments.
struct PaymentServer {
  enum { kPrepared, kVerified, kFulfilled };
  struct Known {
    std::string product, transaction;
    int status = 0;  // a status of the protocol
  };
  std::map<std::string, Known> payments;
  int down = 0;  // how many of the next verifications get no answer

  std::vector<ServerAnswer> Answers(std::function<void()> step = [] {});
};

// Takes the player's saves, unless `up` is false.
struct SavesServer : ProfileService, AccountService {
  bool up = true;
  LoginStatus Status() const override { return LoginStatus::Login; }
  void Create(const StorageProfile& save, OnReply reply) override { Update(save, 0, std::move(reply)); }
  void Update(const StorageProfile& save, uint64_t, OnReply reply) override {
    up ? reply({.profile = StorageProfile{.version = save.version}}) : reply({.error = -1});
  }

 private:
  Service<ProfileService> saves_{this};
  Service<AccountService> account_{this};
};

// A player with a purse, and an offer that promises extras beyond its row.
class GameOfPurchases : public CurrencyService, public engine::Object {
 public:
  static constexpr int32_t kRow = 1;     // 1000 coins
  static constexpr int32_t kExtra = 77;  // coins promised beyond them

  GameOfPurchases(
      PaymentServer& server, std::string preferences = "", std::function<void()> step = [] {}, bool eventsKnown = true);
  ~GameOfPurchases() override;
  int64_t Amount(int32_t resource) const override;
  int32_t MainLevel() const override { return level; }
  void Add(int32_t resource, int64_t amount, const BiUtil::ItemChangeReasonArgs&) override;

  void Buy();
  int Bought() const;  // as counted by the shop

  Player player;
  SavesServer saves;
  int events = 0;
  std::string run;  // of the last sale
  int32_t level = 1;

 private:
  void OnSale(const IAPSuccessEvent& sale);
  std::function<void()> step_;
  Service<CurrencyService> purse_{this};
};
