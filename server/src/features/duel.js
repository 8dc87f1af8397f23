'use strict';
// Requests about duels that don't belong to a session. ../duel.js handles the rest.
const { report, board, pace } = require('../duel_scores');
const { crowd } = require('../people');
const limits = require('../limits');

const ROBOTS = 30;
const WINS = 5;     // wins a day of the best robot
const NEXT = 0.88;  // share of the points of the robot one place higher

// The robots' scores grow with the time, whatever the players do, so a player who wins often enough overtakes them all.
function robots(state, activity) {
  const best = pace(state, activity, WINS);
  return crowd('duel-' + activity, ROBOTS).map((someone, i) => ({ ...someone, score: Math.floor(best * NEXT ** i) }));
}

module.exports = {
  CPvpMatchPing: ({ ask }) => ask,
  CPvpRoomPing: ({ ask }) => ask,
  // Duels against a robot are fought on the player's device, which reports the result here.
  CUpdatePvpLeaderBoard({ ask, player, state }) {
    const own = ask.updates.find(update => update.player_id === player.id);
    if (own) report(state, player, own.is_win);
    return {};
  },
  CGetPvpLeaderBoard({ ask, state }) {
    const people = [...board(state, limits.key(ask.activity_id))].map(([id, row]) => ({ id, ...row }));
    const entries = [...people, ...robots(state, ask.activity_id)].sort((a, b) => b.score - a.score);
    return {
      leaderboard_id: 'duel-' + ask.activity_id,
      entries: entries.map(({ id, score, name, extra, at }, i) =>
        ({ leaderboard_entry_id: id, score, rank: i + 1, extra: JSON.stringify({ name, extra }), updated_at: at })),
    };
  },
};
