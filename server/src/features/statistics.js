'use strict';
// What the makers want to know: events, one a line of events.jsonl beside the state, and the groups of their tests.
const fs = require('fs');
const path = require('path');
const limits = require('../limits');
const { config } = require('../operator_files');

const AT_ONCE = 1000;  // events
const MOST = 20 << 20;  // bytes of the file

// Only what says something. A text "0" does, a number that nobody set doesn't, nor does ITEM_NONE.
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

// Once it is full its oldest quarter goes, so that this comes seldom.
function makeRoom(file) {
  const size = fs.statSync(file, { throwIfNoEntry: false })?.size ?? 0;
  if (size < MOST) return;
  const latest = fs.readFileSync(file).subarray(-MOST * 3 / 4), draft = file + '.new';
  try {
    fs.writeFileSync(draft, latest.subarray(latest.indexOf('\n') + 1));
    fs.renameSync(draft, file);
  } catch {  // the disk is nearly full: others need its room more
    fs.rmSync(draft, { force: true });
    fs.truncateSync(file);
  }
}

module.exports = {
  CSendEvents({ ask, state, requests }) {
    if (!state.file) return {};
    const lines = limits.few(ask.bi_events, AT_ONCE).map(event => {
      const type = requests.wire.event(event.payload_type);
      const payload = type ? requests.wire.read(type, event.payload) : {};
      const { player_id, created_at, sequence } = event.common || {};
      return JSON.stringify({ player_id, created_at, sequence, ...brief(payload) }) + '\n';
    });
    const file = path.join(path.dirname(state.file), 'events.jsonl');
    makeRoom(file);
    fs.appendFileSync(file, lines.join(''));
    return {};
  },

  // Groups go by the player's number, so that each stays in his.
  CGetABTestConfig({ player }) {
    const tests = JSON.parse(config('abtest') ?? '{}');
    const group = groups => groups[Number(player.id) % groups.length];
    return { abtest_config: Object.fromEntries(Object.entries(tests).map(([name, groups]) => [name, { group: group(groups) }])) };
  },
};
