'use strict';
// The Socket.IO connections: for requests, for notifications, and for the two sessions of a duel.
const { Server } = require('socket.io');
const { Refusal } = require('./refusal');
const duel = require('./duel');

const NOTIFICATIONS = '/api/notification/socket.io/';

function openLines(server, { wire, state, requests, ping, silence, robots }) {
  const open = (path, connected) => {
    const io = new Server(server, {
      path, transports: ['websocket'], serveClient: false, maxHttpBufferSize: 16e6, pingInterval: ping, pingTimeout: silence,
    });
    io.use((socket, next) => {
      try {
        socket.player = requests.login(socket.handshake.query['x-token']);
        next();
      } catch (error) {
        next(error instanceof Refusal ? new Error(String(error.code)) : error);
      }
    });
    io.on('connection', connected);
    return io;
  };

  // Answers any request that comes over a socket. It consists of a name, a body, whether that is compressed, and a
  // callback for the answer.
  const answerRequests = socket => socket.use(async ([name, body, packed, acknowledge], next) => {
    const type = socket.listenerCount(name) ? undefined : wire.type(name);  // duel sessions listen for some names
    if (!type || !type.route || typeof acknowledge !== 'function' || !Buffer.isBuffer(body)) return next();
    const result = await requests.answer(type, body, packed, socket.handshake.query['x-token'], true, socket);
    acknowledge(result.code, result.text, result.body.length ? result.body : null, result.packed);
  });

  const duels = duel.open({ wire, state, requests, robots });
  const lines = {
    // Requests and the fights of duels share this connection: same address, same path.
    requests: open('/socket.io/', socket => {
      duels.enterRoom(socket);
      answerRequests(socket);
    }),
    notifications: open(NOTIFICATIONS, answerRequests),
    match: open('/pvp/match/socket.io/', socket => duels.enterMatch(socket)),
    // Sends a push message to a player, on the channel that the game has joined.
    notify(player, name, value) {
      const notification = { notification_type: name, notification_data: wire.encode(wire.type(name), value) };
      const { body } = wire.seal(wire.type('PNotificationMessage'), notification);
      state.settle(() => lines.notifications.to('/player/' + player.id).emit('/push', 'PNotificationMessage', body));
    },
    all: () => [lines.requests, lines.notifications, lines.match],
  };
  return lines;
}

module.exports = { openLines };
