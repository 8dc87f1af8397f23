#include "core/debug_options.h"
#include "lobby/guide/guide_sub_system.h"
#include "lobby/lobby_task_system.h"
#include "lobby/mail/mail_model.h"

namespace {

[[maybe_unused]] const bool mail = AddDebugOptions(
    "[常用]Common",
    {{.member = "ResetMail", .label = "重置邮箱存档", .press = [] { MailModel::Instance().ResetMail(); }}});

}  // namespace
