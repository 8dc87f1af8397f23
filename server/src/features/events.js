'use strict';
const { schedule } = require('../calendar');

module.exports = {
  CGetResActivities: ({ state }) => ({ activities: schedule(state.now()) }),
  CGetActivities: ({ state }) => ({ activities: schedule(state.now()).map(({ resource_path, ...activity }) => activity) }),
  CGetActivityTimes: ({ ask, state }) => ({
    activities: schedule(state.now()).filter(activity => ask.activity_types.includes(activity.activity_type))
      .map(({ activity_type, start_time, end_time, reward_end_time }) =>
        ({ activity_type, start_time, end_time, reward_end_time })),
  }),
};
