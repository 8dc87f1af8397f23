'use strict';
// Commands for tests and for the operator: /control/<command>?player=ID&... answers with JSON.

function find(state, query) {
  const player = state.players.get(query.get('player'));
  if (!player) throw new Error(`there is no player ${query.get('player')}`);
  return player;
}

const commands = {
  // All tokens expire; the refresh tokens stay valid.
  expire({ state }) {
    for (const token of state.tokens.keys()) state.tokens.get(token).expires = 0;
  },
  // Every account has been used on another device.
  elsewhere({ state }) {
    for (const token of state.tokens.keys()) state.tokens.get(token).elsewhere = true;
    for (const id of state.players.keys()) delete state.players.get(id).refresh;
  },
  // Another device has uploaded a save, so the game's next upload is refused because of the unexpected version. With
  // `force`, the game then takes the server's save without asking the player.
  profile({ state, query }) {
    const { profile } = find(state, query);
    Object.assign(profile, { version: query.get('version') }, query.has('force') && { force: true });
  },
  // The player buys something in the web shop.
  buy({ state, lines, query }) {
    const player = find(state, query);
    const payment = { payment_id: 'web-' + state.uniqueId('payment'), product_id: query.get('product'), player_id: player.id, is_test: true };
    (player.web_payments ??= []).push(payment);
    player.payments = [...(player.payments || []), { ...payment, status: 1 }];
    lines.notify(player, 'POfficialPayCenterSuccess', { transaction_id: payment.payment_id });
    return payment;
  },
  // The player gets a letter, with a gift if `item` is given.
  mail({ state, query }) {
    const player = find(state, query);
    if (query.has('item') && !(query.get('count') > 0)) throw new Error('an item needs a count');
    const mail = {
      mail_id: 'mail-' + state.uniqueId('mail'), mail_type: 1, mail_info: { title: query.get('title'), message: query.get('text') },
      rewards: query.has('item') ? [{ reward_id: query.get('item'), reward_value: query.get('count') }] : [],
    };
    player.mails = [...(player.mails || []), mail];
    return mail;
  },
  // The games receive an unreadable push message.
  garble({ lines }) {
    for (const io of lines.all()) io.emit('/push', 'PNotificationMessage', Buffer.from('\xff\xff\xff\xff', 'latin1'));
  },
  // All connections break: without a goodbye, unless "goodbye" is given.
  drop({ lines, query }) {
    for (const io of lines.all())
      for (const socket of io.sockets.sockets.values())
        query.has('goodbye') ? socket.disconnect() : socket.conn.transport.socket.terminate();
  },
  // The server's clock moves forward by `ms` milliseconds.
  clock({ state, query }) {
    state.clockShift += Number(query.get('ms'));
  },
  lines({ lines }) {
    return lines.all().map(io => [...io.sockets.sockets.values()].map(socket => socket.handshake.query));
  },
};

async function run(url, tools) {
  const command = commands[url.pathname.slice('/control/'.length)];
  if (!command) {
    tools.response.statusCode = 404;
    return tools.response.end();
  }
  let result;
  try {
    result = command({ ...tools, query: url.searchParams }) ?? {};
  } catch (error) {
    tools.response.statusCode = 400;
    result = { error: error.message };
  }
  await tools.state.settle();
  tools.response.end(JSON.stringify(result));
}

module.exports = { run };
