'use strict';
// Robots on a leaderboard keep pace with its best player. Some are ahead of him, and fewer the more often he scores, so
// that the first place can be won. Rows are { score, rounds }.
const { robot } = require('./people');

function rivals(rows, count, least) {
  const best = rows.reduce((a, b) => (b.score > a.score ? b : a), { score: least, rounds: 0 });
  const share = i => Math.max(0.05, 1.3 - i / 60 - best.rounds / 50);
  return Array.from({ length: count }, (_, i) => ({ ...robot(i), score: Math.floor(best.score * share(i)) }));
}

module.exports = { rivals };
