'use strict';
// Robots on a leaderboard keep pace with its best player. Some are ahead of him, and fewer the more often he has scored:
// who plays now and then ends in the middle, who plays each day about eighth, and the eager one first.
const { robot } = require('./people');

// Rows are { score, rounds }; leads: so many rounds make the first by now; least: what the best of them begin with.
function rivals(rows, { count, least, leads }) {
  const best = rows.reduce((a, b) => (b.score > a.score ? b : a), { score: least, rounds: 0 });
  const share = i => Math.max(0.05, 1.3 - 0.33 * Math.min(1, best.rounds / leads) - i / 60);
  return Array.from({ length: count }, (_, i) => ({ ...robot(i), score: Math.floor(best.score * share(i)) }));
}

module.exports = { rivals };
