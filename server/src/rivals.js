'use strict';
// The robots on a leaderboard keep pace with its best player. The more that player has played, the fewer robots are
// ahead: occasional players end about 15th, daily players about eighth, and the keenest first.
const { crowd } = require('./people');

// best: the points of the best player; leads: how many points are enough for the first place by now; least: counts in
// place of `best` while that is lower. When the player gains points, no robot loses any.
function rivals(board, best, { count, least, leads }) {
  const points = Math.max(best, least), first = points * (1.3 - 0.33 * Math.min(1, points / leads));
  return crowd(board, count).map((someone, i) => ({ ...someone, score: Math.floor(first * Math.max(0.05, 1 - i / 70)) }));
}

module.exports = { rivals };
