'use strict';
// The live events of calendar/, with their current runs. The README there describes the files.
const fs = require('fs');
const path = require('path');
const { lastGood } = require('./operator_files');

const HOUR = 3600 * 1000;
const AHEAD = HOUR / 4;
// Tests have a calendar of their own.
const folder = process.env.GAME_SERVER_CALENDAR || path.join(__dirname, '../calendar');

// Returns the current run or, once its rewards have expired too, the next one. schedule() lists a run shortly before it
// begins, because games ask only now and then.
function run(event, now) {
  const every = event.everyHours * HOUR, shift = (event.startHour || 0) * HOUR;
  const at = number => {
    const start = number * every + shift, end = start + event.hours * HOUR;
    return { id: `${event.type.replace('OPS_EVENT_TYPE_', '').toLowerCase()}-${number}`, start, end,
             rewardEnd: end + (event.rewardHours || 0) * HOUR };
  };
  const number = Math.floor((now - shift) / every), known = at(number);
  return now < known.rewardEnd ? known : at(number + 1);
}

// Reads a file again after it was changed, so that the server needn't be restarted.
const files = new Map();
function parse(file) {
  const changed = fs.statSync(file).mtimeMs;
  if (files.get(file)?.changed !== changed)
    files.set(file, { changed, event: JSON.parse(fs.readFileSync(file, 'utf8')) });
  return files.get(file).event;
}
// Reads an event. With `like`, it is a copy of another event, except for the keys that it sets itself and for the table
// rows that it adds, or replaces by Id.
function read(name) {
  const event = parse(path.join(folder, name + '.json'));
  if (!event.like) return event;
  const model = read(event.like), config = { ...model.config };
  for (const [table, rows] of Object.entries(event.config || {})) {
    const own = new Map(rows.map(row => [row.Id, row]));
    config[table] = (config[table] || []).map(row => own.get(row.Id) || row)
      .concat(rows.filter(row => !(config[table] || []).some(other => other.Id === row.Id)));
  }
  return { ...model, ...event, config };
}

// Throws if a mistake in the event would keep players from it, or from all events.
function check(event) {
  if (!event.type || !(run(event, 0).rewardEnd > 0)) throw new Error('its type or its hours are missing');
  const resources = event.resources ?? [];
  if (!Array.isArray(resources) || !resources.every(name => typeof name === 'string'))
    throw new Error('its resources are not a list of names');
  for (const [table, rows] of Object.entries(event.config || {}))
    if (!Array.isArray(rows)) throw new Error(`its table ${table} is not a list of rows`);
  return event;
}
function events() {
  return fs.readdirSync(folder).filter(file => file.endsWith('.json')).sort().flatMap(file =>
    lastGood(path.join(folder, file), () => check(read(file.slice(0, -'.json'.length)))) ?? []);
}

function schedule(now) {
  return events().map(event => {
    const { id, start, end, rewardEnd } = run(event, now);
    return {
      activity_id: id,
      activity_type: event.type,
      activity_sub_type: event.subType || '',
      start_time: start,
      end_time: end,
      reward_end_time: rewardEnd,
      config: JSON.stringify(event.config || {}),
      resource_path: event.resources || [],
    };
  }).filter(activity => activity.start_time < now + AHEAD);
}

module.exports = { read, schedule };
