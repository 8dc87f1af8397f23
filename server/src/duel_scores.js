'use strict';
// What duels are worth in the event that runs: a win by the streak that it prolongs, a loss one point less.
const { schedule } = require('./calendar');
const { bare } = require('./state');

const event = state => schedule(state.now()).find(activity => activity.activity_type === 'OPS_EVENT_TYPE_PVP');
const settings = state => JSON.parse(event(state)?.config ?? '{}');
const board = (state, activity) => (state.part('duels')[activity] ??= bare());

function count(state, player, won, { name, extra }) {
  player.owesDuel = false;
  const { WinstreakScores: worth = [1] } = settings(state).base?.[0] ?? {};
  const row = (board(state, event(state)?.activity_id ?? '')[player.id] ??= { score: 0, rounds: 0 });
  const gain = won ? worth[Math.min(Math.max(player.streak ?? 0, 0), worth.length - 1)] : -1;
  Object.assign(row, { name, extra, score: Math.max(0, row.score + gain), rounds: row.rounds + won, at: state.now() });
  state.changed();
}

module.exports = { count, board, settings };
