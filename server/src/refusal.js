'use strict';
const path = require('path');
const protobuf = require('protobufjs');

// The protocol's numbers of errors: ERROR.TEAM_MEMBER_FULL for its TEAM_MEMBER_FULL_ERROR.
const schema = protobuf.loadSync(path.join(__dirname, '../../src/net/protocol/error_code.proto'));
const { values } = schema.lookupEnum('wire.ErrorCode');
const ERROR = Object.fromEntries(Object.entries(values).map(([name, number]) => [name.replace(/_ERROR$/, ''), number]));

// An answer that says no. It may still carry a message.
class Refusal extends Error {
  constructor(code, text, answer) {
    super(text);
    this.code = code;
    this.answer = answer;
  }
}

module.exports = { Refusal, ERROR };
