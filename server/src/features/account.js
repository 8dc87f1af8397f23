'use strict';
const crypto = require('crypto');
const { Refusal, ERROR } = require('../refusal');
const teams = require('../team_store');

const TOKEN_LIFE = 24 * 3600 * 1000;
const FIRST_PLAYER = 10001;
const KEPT_TOKENS = 10;

function newPlayer(state) {
  const id = String(state.number('player', FIRST_PLAYER));
  return state.players.add(id, { id });
}
// The token isn't checked with the network: it simply identifies the account.
const byNetwork = (state, network, token) => state.players.find(player => player[network] === token);
const friendly = ({ facebook }) => ({ facebook_id: facebook, facebook_name: facebook });
// Links an account of a network to this player, unless it is linked to another one.
function bind(state, player, network, token, taken) {
  if (!token) throw new Refusal(ERROR.PARAMETER, 'no token');
  if ((byNetwork(state, network, token) || player) !== player) throw new Refusal(taken, 'already linked to another player');
  player[network] = token;
}
const CODE_LIFE = 10 * 60 * 1000;
const MOST_GUESSES = 5;

// Returns a new token for this player. Tokens of other devices are refused from now on, because the account has moved.
// The latest ones of this device stay valid, because a second copy of the game may be running on it. Devices that share
// a save have the same id, so a player who signs in with a network is assumed to come from another device.
function startSession(state, player, device, signsIn) {
  const { tokens } = state, own = [];
  for (const [token, known] of tokens) if (known.player === player.id) own.push(token);
  for (const token of own) if (signsIn || tokens.peek(token).device !== device) tokens.get(token).elsewhere = true;
  for (const token of own.slice(0, -KEPT_TOKENS)) tokens.delete(token);
  const token = crypto.randomBytes(18).toString('base64');
  // The refresh token stays the same while the player stays on this device, because the answer with a new one might be
  // lost.
  if (signsIn || player.refresh_device !== device || !player.refresh)
    Object.assign(player, { refresh: crypto.randomBytes(18).toString('base64'), refresh_device: device });
  tokens.set(token, { player: player.id, device, expires: state.now() + TOKEN_LIFE });
  return token;
}

module.exports = {
  CLogin({ ask, token: oldToken, state, requests }) {
    let player;
    if (ask.refresh_token) {
      player = state.players.find(known => known.refresh === ask.refresh_token);
      if (!player) throw new Refusal(ERROR.REFRESH_TOKEN_EXPIRE, 'logged in on another device');
    } else if (ask.facebook_token || ask.apple_identity_token) {
      const network = ask.facebook_token ? 'facebook' : 'apple';
      const token = ask.facebook_token || ask.apple_identity_token;
      // A player whose session has expired may sign in before the game has renewed it, and keeps their team and ranks.
      // The old token tells who that is, unless another device has ended its session. The device id can't: it is part
      // of the save, so other devices send it, too.
      const session = state.tokens.peek(oldToken);
      const own = session && !session.elsewhere && state.players.get(session.player);
      player = byNetwork(state, network, token) || (own && !own[network] ? own : newPlayer(state));
      player[network] = token;
    } else if (ask.email) {
      throw new Refusal(ERROR.UNKNOWN, 'this server does not support such accounts');
    } else {
      const checksum = crypto.createHash('sha1').update(ask.device_id).update(requests.wire.key).digest('hex');
      if (!ask.device_id || ask.checksum !== checksum) throw new Refusal(ERROR.CHECKSUM, 'wrong checksum');
      player = state.players.get(state.devices.get(ask.device_id)) || newPlayer(state);
      state.devices.set(ask.device_id, player.id);
    }
    const token = startSession(state, player, ask.device_id, Boolean(ask.facebook_token || ask.apple_identity_token));
    return {
      player_id: player.id,
      token,
      refresh_token: player.refresh,
      expire: TOKEN_LIFE,
      timestamp: state.now(),
      ...friendly(player),
      apple_account_id: player.apple,
      email: player.email,
      group_id: ask.group_id,
      region: { country_code: 'US', region_code: 'US', time_zone: Intl.DateTimeFormat().resolvedOptions().timeZone },
    };
  },
  // Players stay in the test group that the remote settings have given them.
  CGetTestGroups: ({ ask }) => ({ group_ids: [ask.group_id] }),
  CBindFacebook({ ask, player, state }) {
    bind(state, player, 'facebook', ask.facebook_token, ERROR.FACEBOOK_ALREADY_BINDED);
    return friendly(player);
  },
  CBindApple({ ask, player, state }) {
    bind(state, player, 'apple', ask.apple_identity_token, ERROR.APPLE_ID_ALREADY_BINDED);
    return { apple_account_id: player.apple };
  },
  CUnbindApple({ player }) {
    delete player.apple;
    return {};
  },
  CUnbindFacebook({ player }) {
    delete player.facebook;
    return {};
  },
  // This server sends no emails. It prints the code to its error output instead.
  CSendEmailVerify({ ask, player, state }) {
    if (!/^[^@\s]+@[^@\s]+\.[^@\s]+$/.test(ask.email)) throw new Refusal(ERROR.EMAIL_FORMAT, 'invalid e-mail address');
    const code = String(crypto.randomInt(100000, 1000000));
    player.mail_code = { email: ask.email, code, until: state.now() + CODE_LIFE, guesses: 0 };
    console.error(`Code for ${JSON.stringify(ask.email)}: ${code}`);
    return {};
  },
  CBindEmailVerify({ ask, player, state }) {
    const sent = player.mail_code;
    if (!sent || sent.email !== ask.email || sent.until < state.now() || sent.guesses++ >= MOST_GUESSES || sent.code !== ask.verify)
      throw new Refusal(ERROR.EMAIL_VERIFY, 'wrong code');
    if ([...state.players.values()].some(other => other !== player && other.email === ask.email))
      throw new Refusal(ERROR.EMAIL_ALREADY_BINDED, 'already linked to another player');
    delete player.mail_code;
    player.email = ask.email;
    return { email: player.email };
  },
  CUnbindEmailVerify({ player }) {
    delete player.email;
    return {};
  },
  CHeartBeat: ({ state }) => ({ timestamp: state.now() }),
  // The player asks for the deletion through a prepared message to the support, and confirms or cancels it here.
  CCheckDeleteAccount: ({ player }) => ({ result: Boolean(player.deletion) }),
  CDeleteAccount({ ask, player, state }) {
    delete player.deletion;
    if (!ask.confirm) return {};
    const team = teams.ofPlayer(state, player);
    if (team) teams.leave(state, team, player.id);
    teams.forget(state, player.id);
    for (const [token, known] of state.tokens) if (known.player === player.id) state.tokens.delete(token);
    for (const [device, id] of state.devices) if (id === player.id) state.devices.delete(device);
    for (const [name, rows] of state.parts) if (/^(boards|duels)\//.test(name)) rows.delete(player.id);
    state.saves.set(player.id, undefined);
    state.players.delete(player.id);
    return {};
  },
  // Accepts the address for push messages, although nothing is sent there. Otherwise the game would try again every ten
  // seconds.
  CBindFirebase: () => ({}),
};
