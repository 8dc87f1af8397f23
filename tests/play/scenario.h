#pragma once
#include <cstdint>
#include <functional>
#include <string>
#include <vector>

#include "net/api_manager.h"

// What the server says to one kind of request. The function fills the answer and gives 0, or else an error code.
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

// The world that a player comes into. All that isn't named is as on a fresh device without a network.
//
//   Player player({.now_ms = 1780000000000,
//                  .save = [] { GetStorage<StorageTMatch>().mainLevel = 12; },
//                  .tables = {{"Configs/Game/shop", R"([{"Id": 1, "Price": "4.99"}])"}},
//                  .answers = {Answers<wire::CListMail, wire::SListMail>([](auto&, auto& a) { ...; return 0; })}});
struct Scenario {
  int64_t now_ms = 1767225600000;  // 2026-01-01 UTC; goes with the frames
  std::function<void()> save = {};
  struct Rows {
    std::string address, json;
  };
  std::vector<Rows> tables = {};
  std::vector<ServerAnswer> answers = {};
  // The server has said which events run, as it has within a second of the login. What is paid waits for that.
  bool events_known = true;
  std::string preferences = {};  // a file; without one they last as long as the player
  // Online: the whole app as players get it, from its launch on, with this server. Time goes so many times as fast as
  // real time, and has to go on there while the phone sleeps.
  struct Online {
    std::string address, secret, phone;
    double pace = 1;
    std::function<void(int64_t ms)> sleeps;
  };
  const Online* online = nullptr;
};

// In the save: the player has had all lessons, and none comes.
void FinishLessons();
