'use strict';
// The cloud save. A version that the game did not expect is a conflict, which the player decides.
const { Refusal, ERROR } = require('../refusal');

const LONGEST = 4 << 20;

function expected(player, version) {
  if (!player.profile) throw new Refusal(ERROR.PROFILE_NOT_EXISTS, 'no profile');
  if (player.profile.version !== version)
    throw new Refusal(ERROR.PROFILE_VERSION_CONFLICTION, 'another version', { profile: player.profile });
}
function store(state, player, profile) {
  if (!profile || !profile.json) throw new Refusal(ERROR.PARAMETER, 'an empty profile');
  if (profile.json.length > LONGEST) throw new Refusal(ERROR.PARAMETER, 'no save is that long');
  player.profile = { json: profile.json, version: profile.version };
  state.changed();
}

module.exports = {
  CGetProfile({ ask, player }) {
    expected(player, ask.old_version);
    return { profile: player.profile };
  },
  CCreateProfile({ ask, player, state }) {
    const { json, version } = player.profile || {};
    if (json && ask.profile && json === ask.profile.json && version === ask.profile.version) return {};  // told again
    if (json) throw new Refusal(ERROR.PROFILE_EXISTS, 'there is a profile');
    store(state, player, ask.profile);
    return {};
  },
  CUpdateProfile({ ask, player, state }) {
    expected(player, ask.old_version);
    store(state, player, ask.profile);
    return { profile: player.profile };
  },
  CGetProfileFixList: () => ({}),
};
