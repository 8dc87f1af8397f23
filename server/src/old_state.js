'use strict';
// Returns the records of a state.json, the file in which earlier versions of the server kept everything. Each record is
// [part, key, record].
function recordsOf({ players, teams, boards, duels, partners, ...others }) {
  const records = [];
  const add = (part, known) => {
    for (const [key, record] of Object.entries(known ?? {})) records.push([part, key, record]);
  };
  for (const [part, known] of Object.entries(others)) add(part, known);
  add('teams', teams?.byId);
  for (const [id, { rows, ...board }] of Object.entries(boards ?? {})) {
    records.push(['boards', id, board]);
    add('boards/' + id, rows);
  }
  for (const [activity, rows] of Object.entries(duels ?? {})) add('duels/' + activity, rows);
  for (const invite of partners?.invites ?? []) records.push(['invites', String(invite.invite_id), invite]);
  for (const pair of partners?.pairs ?? []) records.push(['pairs', String(pair.pair_id), pair]);
  for (const [id, { profile, ...player }] of Object.entries(players)) {
    if (profile) {
      const { json, ...known } = profile;
      player.profile = known;
      records.push(['saves', id, json]);
    }
    records.push(['players', id, player]);
  }
  return records;
}

module.exports = { recordsOf };
