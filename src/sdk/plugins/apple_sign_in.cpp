#include "sdk/plugins/apple_sign_in.h"

#include "engine/data/preferences.h"

using namespace engine;

constexpr const char* kUserId = "AppleUserId";

AppleSignInPlugin::AppleSignInPlugin(Ref<AppleId> service) : service_(std::move(service)) { CheckKept().Detach(); }
Task<> AppleSignInPlugin::CheckKept() {
  const std::string id = Preferences::Get().GetText(kUserId);
  if (id.empty() || !service_) co_return;
  const auto state = co_await service_->StateOf(id);
  if (state == AppleId::State::Revoked || state == AppleId::State::NotFound) Preferences::Get().Delete(kUserId);
}
Task<SocialLogin::End> AppleSignInPlugin::Login(std::vector<Permission>, bool fresh) {
  if (user_ && !fresh) co_return End::Done;
  if (!service_) co_return End::Failed;
  const auto given = co_await service_->SignIn();
  if (given.end != End::Done) co_return given.end;
  user_ = SocialUser{.id = given.id,
                     .token = given.identityToken,
                     .name = given.name,
                     .email = given.email,
                     .code = given.authorizationCode};
  Preferences::Get().SetText(kUserId, given.id);
  co_return End::Done;
}
