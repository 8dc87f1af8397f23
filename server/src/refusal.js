'use strict';
// The protocol's numbers of errors, as far as this server gives them.
const ERROR = {
  UNKNOWN: 1,
  PARAMETER: 2,
  CHECKSUM: 3,
  TOKEN_EXPIRE: 16,
  REFRESH_TOKEN_EXPIRE: 17,
  PROFILE_EXISTS: 48,
  PROFILE_NOT_EXISTS: 49,
  PROFILE_VERSION_CONFLICT: 50,
  PAYMENT_NOT_EXISTS: 64,
  PAYMENT_ALREADY_FULFILLED: 65,
  PAYMENT_VERIFY: 66,
  COUPON_NOT_EXISTS: 96,
  COUPON_ALREADY_CLAIMED: 97,
  TEAM_NOT_EXIST: 300,
  TEAM_MEMBER_NOT_EXIST: 301,
  TEAM_NOT_LEADER: 302,
  TEAM_ALREADY_IN_TEAM: 303,
  TEAM_MEMBER_FULL: 304,
  TEAM_NOT_MEMBER: 305,
  TEAM_ASK_HELP_COOL_DOWN: 306,
  TEAM_PARAM_INVALID: 307,
  TEAM_CAN_NOT_HELP_SELF: 308,
  TEAM_ALREADY_HELPED: 309,
  TEAM_PLAYER_LEVEL_NOT_ENOUGH: 310,
  TEAM_NAME_DUPLICATE: 311,
  TEAM_PARTNER_INVITE_NOT_EXIST: 322,
  TEAM_PARTNER_NOT_EXIST: 324,
  CHAT_CHANNEL_NOT_EXIST: 401,
  CHAT_CONTENT_FORMAT: 403,
};

// An answer that says no. It may still carry a message.
class Refusal extends Error {
  constructor(code, text, answer) {
    super(text);
    this.code = code;
    this.answer = answer;
  }
}

module.exports = { Refusal, ERROR };
