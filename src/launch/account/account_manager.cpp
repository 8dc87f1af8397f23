#include "launch/account/account_manager.h"

using namespace engine;

Task<bool> AccountManager::Login() { co_return false; }
bool AccountManager::IsBound(Provider) const { return false; }
Task<BindAnswer> AccountManager::Bind(Provider) { co_return BindAnswer::Cancelled; }
Task<bool> AccountManager::Unbind(Provider) { co_return false; }
Task<int32_t> AccountManager::SendCode(std::string) { co_return -1; }
Task<int32_t> AccountManager::BindMail(std::string, std::string) { co_return -1; }
