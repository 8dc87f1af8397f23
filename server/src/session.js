'use strict';
// One side of a real-time session. Messages are numbered both ways, so that nothing is lost when a line breaks: the game
// sends again what has not arrived, and asks for the pushes that it misses.

class Session {
  // names: what the game calls its batches and its question after a break.
  constructor(tools, names, onMessage) {
    Object.assign(this, tools);
    this.names = names;
    this.onMessage = onMessage;
    this.expected = 0;  // the number of the next message
    this.first = 0;     // the number of the first push that is kept
    this.pushes = [];
  }

  get connected() {
    return Boolean(this.socket && this.socket.connected);
  }
  // A line of this player. It is the session's from its first word of it on: the same road carries other things too.
  attach(socket, { onJoin = () => {}, onFresh = () => {} }) {
    const join = () => {
      if (this.socket === socket) return;
      this.socket = socket;
      onJoin();
    };
    socket.on(this.names.entry, (body, packed) => {
      const batch = this.read(this.names.entry, body, packed);
      if (!batch || !batch.packages.length) return;
      // A game that begins with 0 on a new line, and asked nothing before, has forgotten the old session.
      if (this.socket !== socket && batch.packages[0].client_sn === 0 && (this.expected || this.first || this.pushes.length)) {
        this.end();
        onFresh();
      }
      join();
      for (const { client_sn, protocol, payload } of batch.packages) {
        if (client_sn !== this.expected) continue;
        ++this.expected;
        try {
          this.onMessage(protocol, this.wire.decode(this.wire.type(protocol), payload));
        } catch (error) {
          console.error(protocol, error);  // a broken message ends only itself
        }
      }
    });
    socket.on(this.names.reconnect, (body, packed, acknowledge) => {
      if (typeof acknowledge !== 'function') return;
      const ask = this.read(this.names.reconnect, body, packed);
      if (!ask) return acknowledge(2, 'unreadable body', null, false);
      // The game has had pushes that this server knows nothing of, since it was started anew: the count goes on.
      if (ask.max_server_sn > this.first + this.pushes.length) [this.first, this.pushes] = [ask.max_server_sn, []];
      join();
      const type = this.wire.type('S' + this.names.reconnect.slice(1));
      const answer = this.wire.seal(type, { max_client_sn: this.expected }).body;
      acknowledge(0, '', answer.length ? answer : null, false);
      this.emit(this.pushes.slice(Math.max(0, ask.max_server_sn - this.first)));
    });
  }

  // The game is done with it. Its next line begins another one, whose first word may get lost.
  end() {
    this.expected = this.first = 0;
    this.pushes = [];
  }
  push(name, value) {
    const data = this.wire.encode(this.wire.type(name), value);
    const push = { type: name, data, server_sn: this.first + this.pushes.length };
    this.pushes.push(push);
    this.emit([push]);
  }
  emit(packages) {
    if (!packages.length || !this.connected) return;
    const { body } = this.wire.seal(this.wire.type('PNotificationPvp'), { packages });
    this.socket.emit('/push', 'PNotificationPvp', body);
  }
  read(name, body, packed) {
    try {
      return this.wire.open(this.wire.type(name), body, packed);
    } catch {
      return undefined;
    }
  }
}

module.exports = { Session };
