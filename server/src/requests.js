'use strict';
// Answers requests, whichever way they came. Every file in features/ brings handlers: functions called like the requests,
// which take { ask, player, socket, state, requests } and return the answer or throw a Refusal.
const fs = require('fs');
const path = require('path');
const { Refusal, ERROR } = require('./refusal');

const features = path.join(__dirname, 'features');

class Requests {
  constructor(wire, state) {
    this.wire = wire;
    this.state = state;
    this.handlers = {};
    for (const file of fs.readdirSync(features)) Object.assign(this.handlers, require(path.join(features, file)));
  }

  // The player of a token. Throws what the protocol says of dead ones.
  login(token) {
    const known = this.state.data.tokens[token];
    if (known && known.elsewhere) throw new Refusal(ERROR.REFRESH_TOKEN_EXPIRE, 'logged in on another device');
    if (!known || known.expires <= this.state.now()) throw new Refusal(ERROR.TOKEN_EXPIRE, 'token expired');
    return this.state.data.players[known.player];
  }

  answer(type, body, packed, token, mayPack, socket) {
    const reply = this.wire.type('S' + type.name.slice(1));
    let code = 0, text = '', value;
    try {
      const player = type.route.ignore_auth ? undefined : this.login(token);
      const ask = this.read(type, body, packed);
      const handler = this.handlers[type.name];
      if (!handler) throw new Refusal(ERROR.UNKNOWN, `this server does not know ${type.name}`);
      value = handler({ ask, player, socket, state: this.state, requests: this });
    } catch (error) {
      if (!(error instanceof Refusal)) console.error(type.name, error);
      [code, text, value] = [error.code > 0 ? error.code : ERROR.UNKNOWN, error.message, error.answer];
    }
    this.state.save();
    return { code, text, ...this.wire.seal(reply, value, mayPack) };
  }
  read(type, body, packed) {
    try {
      return this.wire.open(type, body, packed);
    } catch {
      throw new Refusal(ERROR.PARAMETER, 'unreadable body');
    }
  }
}

module.exports = { Requests };
