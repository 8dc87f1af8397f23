#pragma once
#include <functional>
#include <optional>
#include <string>

#include "core/services/account_service.h"
#include "net/api_manager.h"
#include "net/protocol/error_code.pb.h"

// An account that does what the request layer tells it.
struct TestAccount : AccountService {
  LoginStatus status = LoginStatus::Logout;
  std::string token;
  int expired = 0, elsewhere = 0;
  Service<AccountService> service{this};

  LoginStatus Status() const override { return status; }
  std::string Token() const override { return token; }
  void OnTokenExpire() override {
    ++expired;
    token.clear();
    if (status == LoginStatus::Login) status = LoginStatus::TokenExpired;
  }
  void OnRefreshTokenExpire() override {
    ++elsewhere;
    status = LoginStatus::Logout;
  }
};

// Runs frames until a condition is true. Returns false if it isn't within five seconds.
bool RunUntil(const std::function<bool()>& holds, const std::function<void()>& eachFrame = {});
std::string Fetch(const std::string& address, int64_t from = -1, int64_t to = -1);

// The result of one request.
template <class Resp>
struct Outcome {
  int calls = 0;
  int code = -1;
  std::string text;
  std::optional<Resp> answer;
};

struct Caller : engine::Object {
  template <class Req, class Resp>
  std::shared_ptr<Outcome<Resp>> Send(APIManager& api, const Req& request) {
    auto outcome = std::make_shared<Outcome<Resp>>();
    api.Send<Req, Resp>(request,
                        {this,
                         [outcome](const Resp& answer) {
                           ++outcome->calls;
                           outcome->code = 0;
                           outcome->answer = answer;
                         }},
                        {this, [outcome](wire::ErrorCode code, const std::string& text, const Resp* answer) {
                           ++outcome->calls;
                           outcome->code = code;
                           outcome->text = text;
                           if (answer) outcome->answer = *answer;
                         }});
    return outcome;
  }
};
