'use strict';
// The live events of calendar/, whose README tells their form, as they run now.
const fs = require('fs');
const path = require('path');
const { lastGood } = require('./operator_files');

const HOUR = 3600 * 1000;
const AHEAD = HOUR / 4;
// Tests have a calendar of their own.
const folder = process.env.GAME_SERVER_CALENDAR || path.join(__dirname, '../calendar');

// The run of now, or once that is over the next one, shortly before it begins: games ask only now and then.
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

// Read again when it was changed, so that a change is played without a new start.
const files = new Map();
function parse(file) {
  const changed = fs.statSync(file).mtimeMs;
  if (files.get(file)?.changed !== changed)
    files.set(file, { changed, event: JSON.parse(fs.readFileSync(file, 'utf8')) });
  return files.get(file).event;
}
// An event may be like another one, but for its own keys and for rows with an Id of their own.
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

// Throws at what would keep players from this event, or from all of them.
function check(event) {
  if (!event.type || !(run(event, 0).rewardEnd > 0)) throw new Error('its type or its hours are missing');
  const resources = event.resources ?? [];
  if (!Array.isArray(resources) || !resources.every(name => typeof name === 'string'))
    throw new Error('its resources are no list of names');
  for (const [table, rows] of Object.entries(event.config || {}))
    if (!Array.isArray(rows)) throw new Error(`its table ${table} is no list of rows`);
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
