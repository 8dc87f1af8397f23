'use strict';
// What the game asks of its makers: named configurations, announcements.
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
