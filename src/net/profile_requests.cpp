#include "net/profile_requests.h"

#include "engine/data/text.h"
#include "net/api_manager.h"
#include "net/protocol/profile.pb.h"

namespace {
void Fill(wire::Profile& to, const StorageProfile& profile) {
  to.set_json(engine::MendUtf8(profile.json));  // a name that was cut inside a UTF-8 character would make it unreadable
  to.set_version(profile.version);
}
}  // namespace

// Turns both the answer and the error of a request into one type of reply. An error that contains the server's profile
// is a conflict.
template <class Req, class Resp>
void ProfileRequests::Send(const Req& request, const OnReply& onReply) {
  auto reply = [onReply](const Resp* answer, int32_t error = 0, const std::string& text = "") {
    ProfileReply said{.error = error, .errorMessage = text};
    if (error) said.errorName = ErrorName(wire::ErrorCode(error));
    if constexpr (requires { answer->profile(); })
      if (answer && answer->has_profile())
        said.profile = {answer->profile().json(), answer->profile().version(), answer->profile().force()};
    onReply(said);
  };
  api_.Send<Req, Resp>(request, {&api_, [reply](const Resp& answer) { reply(&answer); }},
                       {&api_, [reply](wire::ErrorCode code, const std::string& text, const Resp* answer) {
                          reply(answer, code, text);
                        }});
}

void ProfileRequests::Get(uint64_t oldVersion, OnReply onReply) {
  wire::CGetProfile request;
  request.set_old_version(oldVersion);
  Send<wire::CGetProfile, wire::SGetProfile>(request, onReply);
}
void ProfileRequests::Create(const StorageProfile& profile, OnReply onReply) {
  wire::CCreateProfile request;
  Fill(*request.mutable_profile(), profile);
  Send<wire::CCreateProfile, wire::SCreateProfile>(request, onReply);
}
void ProfileRequests::Update(const StorageProfile& profile, uint64_t oldVersion, OnReply onReply) {
  wire::CUpdateProfile request;
  Fill(*request.mutable_profile(), profile);
  request.set_old_version(oldVersion);
  Send<wire::CUpdateProfile, wire::SUpdateProfile>(request, onReply);
}
