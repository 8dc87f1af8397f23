#pragma once
#include <set>
#include <string>
#include "core/item_data.h"
#include "core/sub_system.h"

namespace SDKEvents {
struct SocketIOConnected;
}
namespace wire {
class SGetTransaction;
}

// Delivers what the player has bought in the game's own web store. The game server lists these payments until the game
// confirms their delivery. Each one is delivered once.
class PaymentController : public GlobalSystem<PaymentController>, public IInitable {
 public:
  void Init() override;
  void GetPaymentList();

 private:
  void OnLine(const SDKEvents::SocketIOConnected& line);
  engine::Task<> Fetch();
  void OnList(const wire::SGetTransaction& answer);
  engine::Task<> SendFullfillPayment(std::string paymentId, std::string productId);
  // Delivered since the game was started. A list that was requested earlier may still contain them.
  std::set<std::string> done_;
};
