'use strict';
// Robots on a leaderboard keep pace with its best player. Some are ahead of him, and fewer the more he has played: who
// plays now and then ends in the middle, who plays each day about eighth, and the eager one first.
const { crowd } = require('./people');

// best: his points; leads: so many make the first by now; least: what the best robots begin with. Whatever he adds, nobody
// loses any.
function rivals(board, best, { count, least, leads }) {
  const points = Math.max(best, least), first = points * (1.3 - 0.33 * Math.min(1, points / leads));
  return crowd(board, count).map((someone, i) => ({ ...someone, score: Math.floor(first * Math.max(0.05, 1 - i / 70)) }));
}

module.exports = { rivals };
