'use strict';
// Loaded before the game's server. Its clock then begins at GAME_CLOCK and runs GAME_PACE times as fast as this
// machine's.
const pace = Number(process.env.GAME_PACE), begins = Number(process.env.GAME_CLOCK);
const { Date: RealDate, setTimeout: wait, setInterval: repeat } = global;
const from = Number(process.env.GAME_CLOCK_FROM);
global.Date = class extends RealDate {
  constructor(...words) { words.length ? super(...words) : super(Date.now()); }
  static now() { return Math.round(begins + (RealDate.now() - from) * pace); }
};
global.setTimeout = Object.assign((call, ms, ...rest) => wait(call, (ms || 0) / pace, ...rest), wait);
global.setInterval = (call, ms, ...rest) => repeat(call, Math.max(1, (ms || 0) / pace), ...rest);
