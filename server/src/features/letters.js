'use strict';
// Mail, coupons, the thread with the support, and the gift for those who come back.
const { Refusal, ERROR } = require('../refusal');
const limits = require('../limits');

const WELCOME = require('../../letters/welcome.json');  // waits for every new player
const INVITED = require('../../letters/invited.json');  // for each friend who came by an invitation
const CLAIMED = 1;
const DELETE_ACCOUNT = 5;  // the question that asks for it
const REPLY = 1;             // a message of the support
const REPLY_AFTER = 8000;    // ms
const COUPONS = { WELCOME: { title: 'Welcome', message: 'A little something to begin with.', rewards: [{ reward_type: 'coin', reward_value: 100 }] } };

module.exports = {
  CListMail({ player, state }) {
    if (!player.welcomed) player.mails = [{ ...WELCOME }, ...(player.mails || [])];
    player.welcomed = true;
    state.changed();
    return { mails: player.mails.filter(mail => mail.mail_status !== CLAIMED), server_time: state.now() };
  },
  // Also again: the game opens a letter once, but the answer to that may have been lost.
  CClaimMail({ ask, player, state }) {
    const mail = (player.mails || []).find(known => known.mail_id === ask.mail_id);
    if (!mail) throw new Refusal(ERROR.PARAMETER, 'no such mail');
    mail.mail_status = CLAIMED;
    state.changed();
    return { mail_id: ask.mail_id };
  },
  // The code is the inviter's id. A player pays his inviter once, however often he says so.
  CInviteFinished({ ask, player, state }) {
    const inviter = state.data.players[ask.invite_code];
    if (!inviter || inviter === player || player.invitedBy) return {};
    player.invitedBy = inviter.id;
    const letter = JSON.parse(JSON.stringify(INVITED), (_, text) =>
      typeof text === 'string' ? text.replace('{name}', () => limits.name(ask.invitee_name)) : text);
    (inviter.mails ??= []).push({ ...letter, mail_id: `invited-${player.id}` });
    state.changed();
    return {};
  },
  CListGifts: () => ({}),
  CClaimCoupon({ ask, player, state }) {
    const id = ask.coupon_id.toUpperCase();  // the same coupon, however it was typed
    const coupon = COUPONS[id];
    if (!coupon) throw new Refusal(ERROR.COUPON_NOT_EXISTS, 'no such coupon');
    const answer = { coupon: { ...coupon, coupon_id: id } };
    // With the coupon: the first answer may have been lost, and the game knows what it has had.
    if ((player.coupons ??= []).includes(id)) throw new Refusal(ERROR.COUPON_ALREADY_CLAIMED, 'claimed already', answer);
    player.coupons.push(id);
    state.changed();
    return answer;
  },

  CSendUserComplainMessage({ ask, player, state }) {
    if (!ask.message || !ask.message.message) throw new Refusal(ERROR.PARAMETER, 'an empty message');
    const now = state.now();
    const said = { message: ask.message.message, email: ask.message.email, created_at: now, player_id: player.id };
    const reply = {
      message: 'Thank you for writing to us! We are looking into it, and will tell you here as soon as we know more.',
      message_type: REPLY, created_at: now + REPLY_AFTER, player_id: player.id,
    };
    player.support = [...(player.support || []), said, reply].slice(-100);
    state.changed();
    return {};
  },
  // An answer takes its time.
  CListUserComplainMessage: ({ player, state }) => ({
    messages: (player.support || []).filter(message => !state.pauses(message.created_at, REPLY_AFTER))
      .sort((a, b) => a.created_at - b.created_at),
  }),
  CCheckUserComplainMessage: () => ({ result: false }),
  CAutoSendUserComplainMessage({ ask, player, state }) {
    if (ask.id === DELETE_ACCOUNT) player.deletion = true;
    state.changed();
    return { id: ask.id };
  },

  CGetRecallGift: ({ player }) => ({ storage: player.recall || '' }),
  CSetRecallGift({ ask, player, state }) {
    player.recall = ask.storage;
    state.changed();
    return {};
  },
};
