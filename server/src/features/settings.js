'use strict';
// What the game asks of its makers: named configurations, modules by player group, announcements.
const fs = require('fs');
const path = require('path');
const folder = path.join(__dirname, '../../configs');

// configs/<name>.json, or nothing of that name.
function read(name) {
  if (!/^\w+$/.test(name)) return undefined;
  try {
    return fs.readFileSync(path.join(folder, name + '.json'), 'utf8');
  } catch {
    return undefined;
  }
}

module.exports = {
  CGetConfig: ({ ask }) => ({ config: { json: read(ask.route) ?? '' } }),

  // configs/<module>.json holds { group, version, data }. Modules without a file keep what the game brought along.
  CGetSegmentationConfig({ ask }) {
    const answer = { config_data: {}, group_id_data: {}, version_code: {} };
    for (const key of ask.config_key) {
      const text = read(key);
      if (!text) continue;
      const { group, version, data } = JSON.parse(text), pinned = ask.config_group_id[key];
      if (pinned !== undefined && pinned !== group) continue;  // the game keeps what it has of that group
      answer.config_data[key] = JSON.stringify(data);
      answer.group_id_data[key] = group;
      answer.version_code[key] = { android_version: version, ios_version: version, amazon_version: version };
    }
    return answer;
  },

  // Taken and forgotten, as is all that only the makers' statistics need.
  CSendEvents: () => ({}),
  CGetABTestConfig: () => ({}),
  CListAnnouncements: () => ({}),
  CGetAdMediationConfigs: () => ({ json: '{}' }),
  CGetAdvertisement: () => ({}),
  CGetAdvertisementSplitter: () => ({}),
  CGetPersonas: ({ player }) => ({ personas: player.personas }),
  CUpdatePersonas({ ask, player, state }) {
    player.personas = ask.personas;
    state.changed();
    return { personas: player.personas };
  },
};
