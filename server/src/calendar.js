'use strict';
// The live events of calendar/, whose README tells their form, as they run now.
const fs = require('fs');
const path = require('path');

const HOUR = 3600 * 1000;
// Tests have a calendar of their own.
const folder = process.env.GAME_SERVER_CALENDAR || path.join(__dirname, '../calendar');

function run(event, now) {
  const every = event.everyHours * HOUR, shift = (event.startHour || 0) * HOUR;
  const number = Math.floor((now - shift) / every);
  const start = number * every + shift, end = start + event.hours * HOUR;
  return { id: `${event.type.replace('OPS_EVENT_TYPE_', '').toLowerCase()}-${number}`, start, end,
           rewardEnd: end + (event.rewardHours || 0) * HOUR };
}

function schedule(now) {
  return fs.readdirSync(folder).filter(file => file.endsWith('.json')).sort().map(file => {
    const event = JSON.parse(fs.readFileSync(path.join(folder, file), 'utf8'));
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
  }).filter(activity => now < activity.reward_end_time);
}

module.exports = { schedule };
