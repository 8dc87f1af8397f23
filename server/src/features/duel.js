'use strict';
// The duels' requests outside their sessions; ../duel.js has the rest.
const { report, board, daysOf } = require('../duel_scores');
const { rivals } = require('../rivals');
const limits = require('../limits');

const ROBOTS = 30;

module.exports = {
  CPvpMatchPing: ({ ask }) => ask,
  CPvpRoomPing: ({ ask }) => ask,
  // Duels against a robot are fought on the player's device, which tells of them here.
  CUpdatePvpLeaderBoard({ ask, player, state }) {
    const own = ask.updates.find(update => update.player_id === player.id);
    if (own) report(state, player, own.is_win);
    return {};
  },
  CGetPvpLeaderBoard({ ask, state }) {
    const people = Object.entries(board(state, limits.key(ask.activity_id))).map(([id, row]) => ({ id, ...row }));
    const leads = 3 + 5 * daysOf(state, ask.activity_id);
    const entries = [...people, ...rivals(people, { count: ROBOTS, least: 10, leads })].sort((a, b) => b.score - a.score);
    return {
      leaderboard_id: 'duel-' + ask.activity_id,
      entries: entries.map(({ id, score, name, extra, at }, i) =>
        ({ leaderboard_entry_id: id, score, rank: i + 1, extra: JSON.stringify({ name, extra }), updated_at: at })),
    };
  },
};
