'use strict';
const { Refusal, ERROR } = require('../refusal');

module.exports = {
  CJoinNotificationChannel({ ask, player, socket }) {
    if (!socket) throw new Refusal(ERROR.PARAMETER, 'channels need a socket connection');
    if (ask.channel_id !== '/player/' + player.id) throw new Refusal(ERROR.PARAMETER, 'not your channel');
    socket.join(ask.channel_id);
    return {};
  },
  CLeaveNotificationChannel({ ask, socket }) {
    if (socket) socket.leave(ask.channel_id);
    return {};
  },
};
