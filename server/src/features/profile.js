'use strict';
// The cloud save. If its version isn't the one that the game expects, that is a conflict, and the player chooses a
// save.
const { Refusal, ERROR } = require('../refusal');

const LONGEST = 4 << 20;

const whole = (state, player) => ({ ...player.profile, json: state.readSave(player.id) });
function expected(state, player, version) {
  if (!player.profile) throw new Refusal(ERROR.PROFILE_NOT_EXISTS, 'no profile');
  if (player.profile.version !== version)
    throw new Refusal(ERROR.PROFILE_VERSION_CONFLICTION, 'version conflict', { profile: whole(state, player) });
}
function store(state, player, profile) {
  if (!profile || !profile.json) throw new Refusal(ERROR.PARAMETER, 'empty profile');
  if (profile.json.length > LONGEST) throw new Refusal(ERROR.PARAMETER, 'profile too long');
  player.profile = { version: profile.version };
  state.saves.set(player.id, profile.json);
}

module.exports = {
  CGetProfile({ ask, player, state }) {
    expected(state, player, ask.old_version);
    return { profile: whole(state, player) };
  },
  CCreateProfile({ ask, player, state }) {
    const { json, version } = player.profile ? whole(state, player) : {};
    if (json && ask.profile && json === ask.profile.json && version === ask.profile.version) return {};  // sent again
    if (json) throw new Refusal(ERROR.PROFILE_EXISTS, 'already has a profile');
    store(state, player, ask.profile);
    return {};
  },
  CUpdateProfile({ ask, player, state }) {
    expected(state, player, ask.old_version);
    store(state, player, ask.profile);
    return { profile: whole(state, player) };
  },
  CGetProfileFixList: () => ({}),
};
