'use strict';
// Settings that the operator makes for all players: named configurations, announcements, advertisements.
const { config } = require('../operator_files');

// "{server}" becomes this server's address.
const read = (name, requests) => config(name)?.replaceAll('{server}', requests.address);
const ads = requests => JSON.parse(read('ads', requests) ?? '{}');

module.exports = {
  CGetConfig: ({ ask, requests }) => ({ config: { json: read(ask.route, requests) ?? '' } }),

  CListAnnouncements: ({ requests }) => ({ announcement: JSON.parse(read('announcements', requests) ?? '[]') }),
  CGetAdMediationConfigs: () => ({ json: '{}' }),
  // The operator's own films, shown in place of other advertisements. In configs/ads.json, `rate` is their share, from
  // 0 to 1, as long as the advertising network is expected to pay less than `ecpm_floor`.
  CGetAdvertisement: ({ requests }) => ({ advertisement: ads(requests).films }),
  CGetAdvertisementSplitter({ requests }) {
    const { rate, ecpm_floor } = ads(requests);
    return { rate, ecpm_floor };
  },
  CGetPersonas: ({ player }) => ({ personas: player.personas }),
  CUpdatePersonas({ ask, player }) {
    player.personas = ask.personas;
    return { personas: player.personas };
  },
};
