#pragma once
#include <cstdint>
#include <functional>
#include <string>
#include <vector>

#include "net/api_manager.h"

// The server's answer to one kind of request. The function fills the answer and returns 0, or returns an error code.
struct ServerAnswer {
  std::string request;
  std::function<int(const std::string& question, Message& answer)> fill;
};
template <class Req, class Resp>
ServerAnswer Answers(std::function<int(const Req&, Resp&)> fill) {
  return {MessageName(Req::default_instance()), [fill](const std::string& bytes, Message& answer) {
            Req question;
            question.ParseFromString(bytes);
            return fill(question, static_cast<Resp&>(answer));
          }};
}

// The world in which a player starts. What isn't set is as on a new device without a network.
//
//   Player player({.nowMs = 1780000000000,
//                  .save = [] { GetStorage<StorageTMatch>().mainLevel = 12; },
//                  .tables = {{"Configs/Game/shop", R"([{"Id": 1, "Price": "4.99"}])"}},
//                  .answers = {Answers<wire::CListMail, wire::SListMail>([](auto&, auto& a) { ...; return 0; })}});
struct Scenario {
  int64_t nowMs = 1767225600000;  // 2026-01-01 UTC; advances with the frames
  std::function<void()> save = {};
  struct Rows {
    std::string address, json;
  };
  std::vector<Rows> tables = {};
  std::vector<ServerAnswer> answers = {};
  // The server has already told which events run, as it does within a second after the login. Purchases, letters and
  // coupons are delivered only after that.
  bool eventsKnown = true;
  std::string preferences = {};  // a file; without one they last as long as the player
  // Online: the whole app as players get it, from its launch on, with this server. Time passes `pace` times as fast as
  // real time. `sleeps` has to move the server's clock forward while the phone sleeps.
  struct Online {
    std::string address, secret, phone;
    double pace = 1;
    std::function<void(int64_t ms)> sleeps;
  };
  const Online* online = nullptr;
};

// Marks all lessons in the save as done, so that none appears.
void FinishLessons();
