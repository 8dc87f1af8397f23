'use strict';
// The scores of duels in the current live event. The longer the player's winning streak, the more a win is worth. A
// loss costs one point, if the player has one.
const { schedule } = require('./calendar');

const DAY = 24 * 3600 * 1000;
const event = state => schedule(state.now()).find(activity => activity.activity_type === 'OPS_EVENT_TYPE_PVP');
const tables = run => JSON.parse(run?.config ?? '{}');
const settings = state => tables(event(state));
const worths = run => tables(run).base?.[0]?.WinstreakScores ?? [1];
const board = (state, activity) => state.part('duels/' + activity);  // by player

// Returns the score that a player would have by now with `wins` wins on each day of the run, in streaks of mixed
// length.
function pace(state, activity, wins) {
  const run = event(state), worth = worths(run), mean = worth.reduce((sum, one) => sum + one, 0) / worth.length;
  const open = run?.activity_id === activity ? Math.min(state.now(), run.end_time) - run.start_time : 0;
  return worth[0] + wins * mean * Math.max(0, open / DAY);
}

// Returns how a duel counts: for the run in which it began, and with the points that a win is worth.
function stake(state, { win_count: streak, name, player_extra: extra }) {
  const run = event(state), worth = worths(run);
  return { activity: run?.activity_id ?? '', worth: worth[Math.min(Math.max(streak, 0), worth.length - 1)], name, extra };
}
// Counts a duel. Returns the player's row as it was before.
function count(state, player, { activity, worth, name, extra }, won) {
  const rows = board(state, activity), before = rows.get(player.id) ?? { name, extra, score: 0 };
  const score = Math.max(0, before.score + (won ? worth : -1));
  rows.set(player.id, { name, extra, score, at: state.now() });
  return before;
}
function putBack(state, player, { activity }, row) {
  board(state, activity).set(player.id, row);
}

// --- against robots: the player's device reports the result, and repeats the report until it gets an answer
// Returns the player's record so that it can be changed. Changes to `player` itself might not be saved, because the
// duel's connection has kept that object since it was opened.
const recordOf = (state, { id }) => state.players.get(id) ?? {};  // the account may have been deleted
function begin(state, player, duel) {
  giveUp(state, player);
  recordOf(state, player).duel = duel;
}
// A duel that wasn't reported counts as lost, unless the device reports a win later.
function giveUp(state, player) {
  const { duel } = recordOf(state, player);
  if (duel && duel.taken === undefined) duel.taken = Math.min(count(state, player, duel, false).score, 1);
}
function report(state, player, won) {
  const { duel } = player;
  if (!duel) return;
  delete player.duel;
  if (duel.taken === undefined) count(state, player, duel, won);
  else if (won) count(state, player, { ...duel, worth: duel.worth + duel.taken }, true);
}

module.exports = { stake, count, putBack, begin, giveUp, report, board, settings, pace };
