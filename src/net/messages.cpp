/*
 * Finds messages, routes and enum texts through protobuf's descriptors, so no table of names has
 * to be maintained here. A route is an option on the request's own type, and a class is looked up
 * by its wire name in the pool of generated types.
 */
#include "net/messages.h"

#include <google/protobuf/message.h>

#include "core/settings/configuration_controller.h"
#include "engine/data/text.h"
#include "net/protocol/error_code.pb.h"
#include "net/protocol/route.pb.h"

using google::protobuf::DescriptorPool;
using google::protobuf::MessageFactory;

const std::string& MessageName(const Message& message) { return message.GetDescriptor()->name(); }

namespace {
// The build's settings can name a single service. Then requests of all other *_api.proto schemas are disabled.
bool IsLoaded(std::string_view schema) {
  auto& only = ConfigurationController::Instance().APIConfigClassName();
  // Schemas such as account.proto stay enabled whatever service is set.
  if (only.empty() || !schema.ends_with("_api.proto")) return true;
  std::string name;  // "teamapi"
  // Takes the part between the last slash and the last dot. Without a slash, npos + 1 wraps to 0
  // and the name starts at the beginning.
  for (char c : schema.substr(schema.rfind('/') + 1, schema.rfind('.') - schema.rfind('/') - 1))
    if (c != '_') name += c;
  // team_api.proto gives "teamapiconfig", which matches "TeamApiConfig".
  return engine::EqualNoCase(name + "config", only);
}
}  // namespace

const wire::Route* FindRoute(const Message& message) {
  auto* type = message.GetDescriptor();
  if (!type->options().HasExtension(wire::route) || !IsLoaded(type->file()->name())) return nullptr;
  return &type->options().GetExtension(wire::route);
}

const Message* FindMessage(std::string_view name) {
  auto* type = DescriptorPool::generated_pool()->FindMessageTypeByName("wire." + std::string(name));
  return type ? MessageFactory::generated_factory()->GetPrototype(type) : nullptr;
}

void ReadSchemas() {
  // In the order in which the game needs them.
  for (const char* schema :
       {"others", "account", "profile", "bi", "brimwell_bi", "abtest_api", "activity", "remote_config", "payment",
        "cpayment_api", "mail", "notification_api", "team_api", "chat_api", "leaderboard_api", "pvp_api"}) {
    auto* file = DescriptorPool::generated_pool()->FindFileByName(std::string("net/protocol/") + schema + ".proto");
    // Any message makes protobuf read its whole file, so the first will do. Each schema listed
    // must therefore be linked in and declare at least one.
    MessageFactory::generated_factory()->GetPrototype(file->message_type(0))->GetDescriptor();
  }
}

std::string ValueName(const google::protobuf::EnumDescriptor* type, int value) {
  auto* known = type->FindValueByNumber(value);
  if (!known) return std::to_string(value);
  // Drop the prefix that repeats the enum's name: PLATFORM_ in Platform, IAP_STEP_ in IapStep.
  std::string_view name = known->name(), rest = name;
  size_t own = 0;
  while (own < type->name().size() && !rest.empty()) {
    // Underscores are skipped without using up a letter of the enum's name, so IAP_STEP_ matches
    // IapStep.
    if (rest[0] != '_' && !engine::EqualNoCase(rest.substr(0, 1), {&type->name()[own++], 1})) break;
    rest.remove_prefix(1);
  }
  // `own` also advances on a mismatch, so its count alone proves nothing; the underscore shows
  // that the prefix ended there. PLATFORM_GOOGLE leaves GOOGLE, while PROFILE_NOT_EXISTS_ERROR in
  // ErrorCode fails at P and stays whole.
  if (own == type->name().size() && rest.starts_with('_'))
    while (rest.starts_with('_')) rest.remove_prefix(1);
  else
    rest = name;
  std::string text;
  bool capital = true;
  for (char c : rest) {
    bool digit = c >= '0' && c <= '9';
    if (c != '_') text += capital || digit ? c : char(c | 0x20);  // the names are all upper-case
    // A letter after an underscore or a digit stays a capital: V2_BETA and V2BETA both give
    // "V2Beta".
    capital = c == '_' || digit;
  }
  return text;
}

std::string ErrorName(wire::ErrorCode code) { return ValueName(wire::ErrorCode_descriptor(), code); }
