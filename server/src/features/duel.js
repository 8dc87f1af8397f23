'use strict';
// The duels' requests outside their sessions; ../duel.js has the rest.
const { count, board } = require('../duel_scores');
const { rivals } = require('../rivals');

const ROBOTS = 30;

module.exports = {
  CPvpMatchPing: ({ ask }) => ask,
  CPvpRoomPing: ({ ask }) => ask,
  // Duels against a robot are fought on the player's device, which tells of them here.
  CUpdatePvpLeaderBoard({ ask, player, state }) {
    for (const update of ask.updates) if (update.player_id === player.id) count(state, player, update.is_win, update);
    return {};
  },
  CGetPvpLeaderBoard({ ask, state }) {
    const people = Object.entries(board(state, ask.activity_id)).map(([id, row]) => ({ id, ...row }));
    const entries = [...people, ...rivals(people, ROBOTS, 10)].sort((a, b) => b.score - a.score);
    return {
      leaderboard_id: 'duel-' + ask.activity_id,
      entries: entries.map(({ id, score, name, extra, at }, i) =>
        ({ leaderboard_entry_id: id, score, rank: i + 1, extra: JSON.stringify({ name, extra }), updated_at: at })),
    };
  },
};
