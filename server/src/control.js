'use strict';
// What tests ask of the server: /control/<command>?player=ID&... answers with JSON.

function find(state, query) {
  const player = state.data.players[query.get('player')];
  if (!player) throw new Error(`there is no player ${query.get('player')}`);
  return player;
}

const commands = {
  // All tokens die; the refresh tokens stay.
  expire({ state }) {
    for (const token of Object.values(state.data.tokens)) token.expires = 0;
  },
  // The account is used on another device.
  elsewhere({ state }) {
    for (const token of Object.values(state.data.tokens)) token.elsewhere = true;
    for (const player of Object.values(state.data.players)) delete player.refresh;
  },
  // Another device has saved: the next upload meets a version that it does not expect.
  profile({ state, query }) {
    const { profile } = find(state, query);
    Object.assign(profile, { version: query.get('version') }, query.has('force') && { force: true });
  },
  // A purchase in the shop on the web.
  buy({ state, lines, query }) {
    const player = find(state, query);
    const payment = { payment_id: 'web-' + state.mark('payment'), product_id: query.get('product'), player_id: player.id };
    (player.web_payments ??= []).push(payment);
    player.payments = [...(player.payments || []), { ...payment, status: 1 }];
    state.changed();
    lines.notify(player, 'POfficialPayCenterSuccess', { transaction_id: payment.payment_id });
    return payment;
  },
  // A letter with a present.
  mail({ state, query }) {
    const player = find(state, query);
    if (query.has('item') && !(query.get('count') > 0)) throw new Error('count says how many of the item');
    const mail = {
      mail_id: 'mail-' + state.mark('mail'), mail_type: 1, mail_info: { title: query.get('title'), message: query.get('text') },
      rewards: query.has('item') ? [{ reward_id: query.get('item'), reward_value: query.get('count') }] : [],
    };
    player.mails = [...(player.mails || []), mail];
    return mail;
  },
  // Something unreadable instead of a push.
  garble({ lines }) {
    for (const io of lines.all()) io.emit('/push', 'PNotificationMessage', Buffer.from('\xff\xff\xff\xff', 'latin1'));
  },
  // The lines break, without a goodbye unless "goodbye" is asked for.
  drop({ lines, query }) {
    for (const io of lines.all())
      for (const socket of io.sockets.sockets.values())
        query.has('goodbye') ? socket.disconnect() : socket.conn.transport.socket.terminate();
  },
  // The server's clock goes on by so many milliseconds.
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
  tools.state.changed();
  await tools.state.settle();
  tools.response.end(JSON.stringify(result));
}

module.exports = { run };
