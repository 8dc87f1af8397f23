'use strict';
const path = require('path');
const protobuf = require('protobufjs');

// The protocol's error codes, without the ending of their names: ERROR.TEAM_MEMBER_FULL is TEAM_MEMBER_FULL_ERROR.
const schema = protobuf.loadSync(path.join(__dirname, '../../src/net/protocol/error_code.proto'));
const { values } = schema.lookupEnum('wire.ErrorCode');
const ERROR = Object.fromEntries(Object.entries(values).map(([name, number]) => [name.replace(/_ERROR$/, ''), number]));

// Thrown to refuse a request. The refusal may still carry an answer.
class Refusal extends Error {
  constructor(code, text, answer) {
    super(text);
    this.code = code;
    this.answer = answer;
  }
}

module.exports = { Refusal, ERROR };
