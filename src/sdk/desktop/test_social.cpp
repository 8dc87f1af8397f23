#include "sdk/desktop/test_social.h"

#include "sdk/sdk.h"

using namespace engine;

Task<SocialAnswer> TestSocial::SignIn(bool anew) {
  co_await NextFrame();
  if (user_ && !anew) co_return SocialAnswer{user_};
  const std::string word(SDK::Instance().Word(service_));
  if (word == "cancel") co_return SocialAnswer{.cancelled = true};
  if (word == "fail") co_return SocialAnswer{.error = "the network refused"};
  const std::string name = word.empty() ? "friend" : word;
  user_ = SocialUser{.id = name, .name = name, .token = name, .code = name};
  co_return SocialAnswer{user_};
}
Task<bool> TestSocial::SignOut() {
  co_await NextFrame();
  user_.reset();
  co_return true;
}
