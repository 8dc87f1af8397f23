'use strict';
const { Refusal, ERROR } = require('../refusal');
const { update } = require('../people');
const limits = require('../limits');
const teams = require('../team_store');

const PAGE = 50, LONGEST = 400;
const BACKWARD = 0;

// The only channel on this server is that of the player's own team.
function channel(state, player, id) {
  if (!id || id.channel_type !== 1) throw new Refusal(ERROR.CHAT_CHANNEL_NOT_EXIST, 'no such channel');
  return teams.own(state, player, id.target_id);
}

module.exports = {
  CGetChannelChats({ ask, player, state }) {
    const { chat } = channel(state, player, ask.channel_id);
    teams.read(state, player);
    const lines = ask.load_type === BACKWARD
      ? chat.filter(line => BigInt(line.chat_id) < BigInt(ask.min_chat_id))
      : chat.filter(line => BigInt(line.chat_id) > BigInt(ask.max_chat_id));
    return { added_contents: lines.slice(-PAGE), timestamp: state.now() };
  },
  CSendChannelChat({ ask, player, state }) {
    const team = channel(state, player, ask.channel_id);
    const text = limits.text(ask.content?.content ?? '', ERROR.CHAT_CONTENT_FORMAT).trim();
    if (!text || text.length > LONGEST) throw new Refusal(ERROR.CHAT_CONTENT_FORMAT, 'empty or too long');
    teams.say(state, team, update(state, player, { name: ask.user_name }), teams.CHAT.USER, 0, text);
    return { chat_id: team.chat[team.chat.length - 1].chat_id, timestamp: state.now() };
  },
};
