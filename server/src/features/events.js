'use strict';
// The live calendar: the events of calendar/, whose README tells their form.
const fs = require('fs');
const path = require('path');

const HOUR = 3600 * 1000;
// Tests have a calendar of their own.
const folder = process.env.GAME_SERVER_CALENDAR || path.join(__dirname, '../../calendar');

function run(event, now) {
  const every = event.everyHours * HOUR, shift = (event.startHour || 0) * HOUR;
  const number = Math.floor((now - shift) / every);
  const start = number * every + shift, end = start + event.hours * HOUR;
  return { id: `${event.type.replace('OPS_EVENT_TYPE_', '').toLowerCase()}-${number}`, start, end,
           rewardEnd: end + (event.rewardHours || 0) * HOUR };
}

function schedule(state) {
  const now = state.now(), ended = state.part('endedEvents');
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
      manual_end: Boolean(ended[id]),
      config: JSON.stringify(event.config || {}),
      resource_path: event.resources || [],
    };
  }).filter(activity => now < activity.reward_end_time);
}

// What the build made of a folder of the content and of those below it, by the names under which players fetch them.
function published(files, folder) {
  const activities = path.join(files || '.', 'android/activities');
  const start = folder.toLowerCase().replaceAll('/', '_') + '_';
  return fs.existsSync(activities) ? fs.readdirSync(activities).filter(name => name.startsWith(start)) : [];
}

module.exports = {
  CGetResActivities: ({ state, requests }) => ({
    activities: schedule(state).map(activity => ({
      ...activity, resource_path: activity.resource_path.flatMap(folder => published(requests.files, folder)),
    })),
  }),
  CGetActivities: ({ state }) => ({ activities: schedule(state).map(({ resource_path, ...activity }) => activity) }),
  CGetActivityTimes: ({ ask, state }) => ({
    activities: schedule(state).filter(activity => ask.activity_types.includes(activity.activity_type))
      .map(({ activity_type, start_time, end_time, reward_end_time }) =>
        ({ activity_type, start_time, end_time, reward_end_time })),
  }),
};
