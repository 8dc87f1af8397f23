'use strict';
// Answers requests, whether they come over HTTP or a socket. The files in features/ hold the handlers: functions with
// the names of the requests, which take { ask, player, token, socket, state, requests } and return the answer or throw a
// Refusal.
const fs = require('fs');
const path = require('path');
const { Refusal, ERROR } = require('./refusal');

const features = path.join(__dirname, 'features');

class Requests {
  constructor(wire, state, files) {
    this.wire = wire;
    this.state = state;
    this.files = files;
    this.handlers = {};
    for (const file of fs.readdirSync(features)) Object.assign(this.handlers, require(path.join(features, file)));
  }

  // Returns the player to whom a token belongs. Throws a Refusal if the token isn't valid.
  login(token) {
    const known = this.state.tokens.peek(token);
    if (known && known.elsewhere) throw new Refusal(ERROR.REFRESH_TOKEN_EXPIRE, 'logged in on another device');
    if (!known || known.expires <= this.state.now()) throw new Refusal(ERROR.TOKEN_EXPIRE, 'token expired');
    return this.state.players.get(known.player);
  }

  async answer(type, body, packed, token, mayPack, socket) {
    const reply = this.wire.type('S' + type.name.slice(1));
    const say = (code, text, value) => ({ code, text, ...this.wire.seal(reply, value, mayPack) });
    let result;
    try {
      const player = type.route.ignore_auth ? undefined : this.login(token);
      const ask = this.read(type, body, packed);
      const handler = this.handlers[type.name];
      if (!handler) throw new Refusal(ERROR.UNKNOWN, `this server does not know ${type.name}`);
      result = say(0, '', handler({ ask, player, token, socket, state: this.state, requests: this }));
    } catch (error) {
      const refusal = error instanceof Refusal ? error : new Refusal(ERROR.UNKNOWN, 'the server has a fault');
      if (refusal !== error) console.error(type.name, error);
      result = say(refusal.code, refusal.message, refusal.answer);
    }
    return this.state.settle(() => result, () => say(ERROR.UNKNOWN, 'the server can\'t save anything'));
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
