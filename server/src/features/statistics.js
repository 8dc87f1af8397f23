'use strict';
// Writes the game's statistics events to events.jsonl beside the state, one per line, and assigns players to the groups
// of A/B tests.
const fs = require('fs');
const path = require('path');
const limits = require('../limits');
const { config } = require('../operator_files');

const AT_ONCE = 1000;  // events
const MOST = 20 << 20;  // bytes of the file

// Keeps only fields that were set: no zeros, no ITEM_NONE. A "0" in one of the text fields data1, data2 ... was set, so
// it stays.
const isText = (name, part) => /^data\d$/.test(name) && part !== '';
const isNothing = value => ['', 0, '0', false, null].includes(value) || /^[A-Z_]+_NONE$/.test(value);
function brief(value) {
  if (Array.isArray(value)) {
    return value.length ? value.map(part => typeof part === 'string' ? part : brief(part)) : undefined;
  }
  if (value && typeof value === 'object') {
    const kept = Object.entries(value).map(([name, part]) => [name, isText(name, part) ? part : brief(part)])
      .filter(([, part]) => part !== undefined);
    return kept.length ? Object.fromEntries(kept) : undefined;
  }
  return isNothing(value) ? undefined : value;
}

// When the file is full, drops its oldest quarter at once, so that this happens rarely.
function makeRoom(file) {
  const size = fs.statSync(file, { throwIfNoEntry: false })?.size ?? 0;
  if (size < MOST) return;
  const latest = fs.readFileSync(file).subarray(-MOST * 3 / 4), draft = file + '.new';
  try {
    fs.writeFileSync(draft, latest.subarray(latest.indexOf('\n') + 1));
    fs.renameSync(draft, file);
  } catch {  // the disk is nearly full, and others need the space more
    fs.rmSync(draft, { force: true });
    fs.truncateSync(file);
  }
}

module.exports = {
  CSendEvents({ ask, state, requests }) {
    if (!state.folder) return {};
    const lines = limits.few(ask.bi_events, AT_ONCE).map(event => {
      const type = requests.wire.event(event.payload_type);
      const payload = type ? requests.wire.read(type, event.payload) : {};
      const { player_id, created_at, sequence } = event.common || {};
      return JSON.stringify({ player_id, created_at, sequence, ...brief(payload) }) + '\n';
    });
    const file = path.join(state.folder, 'events.jsonl');
    makeRoom(file);
    fs.appendFileSync(file, lines.join(''));
    return {};
  },

  // The group follows from the player's id, so that it never changes.
  CGetABTestConfig({ player }) {
    const tests = JSON.parse(config('abtest') ?? '{}');
    const group = groups => groups[Number(player.id) % groups.length];
    return { abtest_config: Object.fromEntries(Object.entries(tests).map(([name, groups]) => [name, { group: group(groups) }])) };
  },
};
