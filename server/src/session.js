'use strict';
// The server's side of a real-time session with one player. Messages are numbered both ways, so that nothing is lost
// when a connection breaks: the game repeats what hasn't arrived, and asks for the pushes that it has missed.

class Session {
  // names: the protocol's names for a batch of messages (`entry`) and for the request after a break (`reconnect`).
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
  // Listens on a new connection of the player. It becomes the session's own with the first message for the session,
  // because the same connection may also carry other requests.
  attach(socket, { onJoin = () => {}, onFresh = () => {} }) {
    const join = () => {
      if (this.socket === socket) return;
      this.socket = socket;
      onJoin();
    };
    socket.on(this.names.entry, (body, packed) => {
      const batch = this.read(this.names.entry, body, packed);
      if (!batch || !batch.packages.length) return;
      // A game that starts with number 0 on a new connection, without a reconnect request, doesn't know the old session
      // any more.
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
          console.error(protocol, error);  // a broken message doesn't stop the others
        }
      }
    });
    socket.on(this.names.reconnect, (body, packed, acknowledge) => {
      if (typeof acknowledge !== 'function') return;
      const ask = this.read(this.names.reconnect, body, packed);
      if (!ask) return acknowledge(2, 'unreadable body', null, false);
      // The game has received more pushes than this server knows of, because the server was restarted. Continue with
      // the game's count.
      if (ask.max_server_sn > this.first + this.pushes.length) [this.first, this.pushes] = [ask.max_server_sn, []];
      join();
      const type = this.wire.type('S' + this.names.reconnect.slice(1));
      const answer = this.wire.seal(type, { max_client_sn: this.expected }).body;
      acknowledge(0, '', answer.length ? answer : null, false);
      this.emit(this.pushes.slice(Math.max(0, ask.max_server_sn - this.first)));
    });
  }

  // Resets the counts as soon as the session is over. The next session's message 0 would do that, too, but it may get
  // lost.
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
