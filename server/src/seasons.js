'use strict';
// The leaderboards' seasons: quarters of the year, named after their first month.
function season(now) {
  const date = new Date(now), year = date.getUTCFullYear(), month = Math.floor(date.getUTCMonth() / 3) * 3;
  const key = shift => {
    const first = new Date(Date.UTC(year, month + shift, 1));
    return `${first.getUTCFullYear()}_${first.getUTCMonth() + 1}`;
  };
  return { key: key(0), lastKey: key(-3), start: Date.UTC(year, month, 1), end: Date.UTC(year, month + 3, 1) };
}

module.exports = { season };
