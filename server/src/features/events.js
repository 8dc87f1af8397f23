'use strict';
const fs = require('fs');
const path = require('path');
const { schedule } = require('../calendar');

// Returns the names of the files that the build has made from a content folder and those below it.
function published(files, folder) {
  const activities = path.join(files || '.', 'android/activities');
  const start = folder.toLowerCase().replaceAll('/', '_') + '_';
  return fs.existsSync(activities) ? fs.readdirSync(activities).filter(name => name.startsWith(start)) : [];
}

module.exports = {
  CGetResActivities: ({ state, requests }) => ({
    activities: schedule(state.now()).map(activity => ({
      ...activity, resource_path: activity.resource_path.flatMap(folder => published(requests.files, folder)),
    })),
  }),
  CGetActivities: ({ state }) => ({ activities: schedule(state.now()).map(({ resource_path, ...activity }) => activity) }),
  CGetActivityTimes: ({ ask, state }) => ({
    activities: schedule(state.now()).filter(activity => ask.activity_types.includes(activity.activity_type))
      .map(({ activity_type, start_time, end_time, reward_end_time }) =>
        ({ activity_type, start_time, end_time, reward_end_time })),
  }),
};
