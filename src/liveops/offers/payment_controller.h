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

// What the player paid for outside the game, in the maker's own store on the web. The game server lists it until the
// game confirms that it was delivered; each payment is delivered once.
class PaymentController : public GlobalSystem<PaymentController>, public IInitable {
 public:
  void Init() override;
  void GetPaymentList();

 private:
  void OnLine(const SDKEvents::SocketIOConnected& line);
  engine::Task<> Fetch();
  void OnList(const wire::SGetTransaction& answer);
  engine::Task<> SendFullfillPayment(std::string paymentId, std::string productId);
  std::set<std::string> done_;  // in this run: a list that was asked for earlier may still name them
};
