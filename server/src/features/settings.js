'use strict';
// What the game asks of its makers: named configurations, announcements.
const fs = require('fs');
const path = require('path');
const folder = path.join(__dirname, '../../configs');

// configs/<name>.json, or nothing of that name. "{server}" becomes this server's address.
function read(name, requests) {
  if (!/^\w+$/.test(name)) return undefined;
  try {
    return fs.readFileSync(path.join(folder, name + '.json'), 'utf8').replaceAll('{server}', requests.address);
  } catch {
    return undefined;
  }
}

module.exports = {
  CGetConfig: ({ ask, requests }) => ({ config: { json: read(ask.route, requests) ?? '' } }),

  CListAnnouncements: ({ requests }) => ({ announcement: JSON.parse(read('announcements', requests)) }),
  CGetAdMediationConfigs: () => ({ json: '{}' }),
  // Own films in place of others' advertisements: how often is the rate in configs/ads.json, from 0 to 1.
  CGetAdvertisement: ({ requests }) => ({ advertisement: JSON.parse(read('ads', requests)).films }),
  CGetAdvertisementSplitter({ requests }) {
    const { rate, ecpm_floor } = JSON.parse(read('ads', requests));
    return { rate, ecpm_floor };
  },
  CGetPersonas: ({ player }) => ({ personas: player.personas }),
  CUpdatePersonas({ ask, player, state }) {
    player.personas = ask.personas;
    state.changed();
    return { personas: player.personas };
  },
};
