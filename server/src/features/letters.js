'use strict';
// Mail, coupons and the messages between players and the support.
const { Refusal, ERROR } = require('../refusal');
const limits = require('../limits');
const tables = require('../tables');
const { config } = require('../operator_files');

const WELCOME = require('../../letters/welcome.json');  // for every new player
const INVITED = require('../../letters/invited.json');  // for the inviter, once for each invited friend who has come
const THANKS = require('../../letters/support.json');  // for every message to the support, by language
const CLAIMED = 1;
const GREETING = 0;  // the common question whose answer begins every chat
const DELETE_ACCOUNT = 5;  // the id of the prepared message that asks for this
const REPLY = 1;             // marks a message as one from the support
const REPLY_AFTER = 8000;    // ms
const COUPONS = { WELCOME: { title: 'Welcome', message: 'A little something to begin with.', rewards: [{ reward_type: 'coin', reward_value: 100 }] } };

// Returns a common question and its answer in a language of the game, or undefined if there is no such question. The
// operator may have replaced those of the game.
function commonQuestion(id, locale) {
  const own = config('config_faq');
  const { faq = [], i18n = [] } = own ? JSON.parse(own) : tables.rows('FAQ/faq');
  const entry = faq.find(known => known.Id === id);
  const column = locale.charAt(0).toUpperCase() + locale.slice(1);
  const text = key => {
    const texts = i18n.find(known => known.Key === key);
    return texts?.[column] || texts?.En;
  };
  return entry && { question: text(entry.Question), answer: text(entry.Answer) };
}
// Adds messages to what the player and the support have written to each other.
function tell(player, ...messages) {
  const added = messages.map(message => ({ ...message, player_id: player.id }));
  player.support = [...(player.support || []), ...added].slice(-100);
}

module.exports = {
  CListMail({ player, state }) {
    if (!player.welcomed) player.mails = [{ ...WELCOME }, ...(player.mails || [])];
    player.welcomed = true;
    return { mails: player.mails.filter(mail => mail.mail_status !== CLAIMED), server_time: state.now() };
  },
  // A letter may be claimed again: the game grants its contents only once, but the first answer may have been lost.
  CClaimMail({ ask, player }) {
    const mail = (player.mails || []).find(known => known.mail_id === ask.mail_id);
    if (!mail) throw new Refusal(ERROR.PARAMETER, 'no such mail');
    mail.mail_status = CLAIMED;
    return { mail_id: ask.mail_id };
  },
  // The code is the inviter's id. Each player rewards only one inviter, and only once.
  CInviteFinished({ ask, player, state }) {
    const inviter = state.players.get(ask.invite_code);
    if (!inviter || inviter === player || player.invitedBy) return {};
    player.invitedBy = inviter.id;
    const letter = JSON.parse(JSON.stringify(INVITED), (_, text) =>
      typeof text === 'string' ? text.replace('{name}', () => limits.name(ask.invitee_name)) : text);
    (inviter.mails ??= []).push({ ...letter, mail_id: `invited-${player.id}` });
    return {};
  },
  CListGifts: () => ({}),
  CClaimCoupon({ ask, player }) {
    const id = ask.coupon_id.toUpperCase();  // codes aren't case-sensitive
    const coupon = COUPONS[id];
    if (!coupon) throw new Refusal(ERROR.COUPON_NOT_EXISTS, 'no such coupon');
    const answer = { coupon: { ...coupon, coupon_id: id } };
    // The refusal carries the coupon, because the first answer may have been lost. The game knows which ones it has
    // granted.
    if ((player.coupons ??= []).includes(id)) throw new Refusal(ERROR.COUPON_ALREADY_CLAIMED, 'already claimed', answer);
    player.coupons.push(id);
    return answer;
  },

  CSendUserComplainMessage({ ask, player, state }) {
    if (!ask.message || !ask.message.message) throw new Refusal(ERROR.PARAMETER, 'empty message');
    const now = state.now();
    // Only the player's save knows the language in which they play.
    const [, locale] = /"locale":"([a-z]{2,3})"/.exec(player.profile ? state.readSave(player.id) : '') ?? [];
    tell(player, { message: ask.message.message, email: ask.message.email, created_at: now },
      { message: THANKS[locale] ?? THANKS.en, message_type: REPLY, created_at: now + REPLY_AFTER });
    return {};
  },
  // The support's answer is dated a few seconds ahead, and isn't listed until then.
  CListUserComplainMessage: ({ player, state }) => ({
    messages: (player.support || []).filter(message => !state.pauses(message.created_at, REPLY_AFTER))
      .sort((a, b) => a.created_at - b.created_at),
  }),
  CCheckUserComplainMessage: () => ({ result: false }),
  CAutoSendUserComplainMessage({ ask, player, state }) {
    if (ask.id === DELETE_ACCOUNT) player.deletion = true;
    const { question, answer } = commonQuestion(ask.id, ask.locale) ?? {}, created_at = state.now();
    if (answer && ask.id !== GREETING)
      tell(player, { message: question, created_at }, { message: answer, message_type: REPLY, created_at });
    return { id: ask.id };
  },

  CGetRecallGift: ({ player }) => ({ storage: player.recall || '' }),
  CSetRecallGift({ ask, player }) {
    player.recall = ask.storage;
    return {};
  },
};
