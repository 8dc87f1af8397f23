'use strict';
// What members share with their team: gifts that come with a purchase, and what they collect together in events.
const { Refusal, ERROR } = require('../refusal');
const { person, update } = require('../people');
const { bare } = require('../state');
const { schedule } = require('../calendar');
const limits = require('../limits');
const teams = require('../team_store');

const DAY = 24 * 3600 * 1000, LONGEST_LIFE = 30 * DAY;
const PASS = 'OPS_EVENT_TYPE_GOLDEN_PASS', LIVES = 'OPS_EVENT_TYPE_GUILD_LIFE_GIFT_PACK';
const LIFE_GIFT = 9;  // the chat_type of a gift of lives
const ROBOT_CLAIMS_EVERY = 10 * 60 * 1000;
const ROBOTS_CLAIM_UP_TO = 9;  // per gift, because each claim adds a message to the chat
const { NOTE, CHAT } = teams;
const NOTES = {
  pass: { send: NOTE.SEND_PASS_GIFT, claim: NOTE.CLAIM_PASS_GIFT },
  chat: { send: NOTE.SEND_LIFE_GIFT, claim: NOTE.CLAIM_LIFE_GIFT },
};

function give(kind, state, team, giver, { total_count, activity_id, activity_type, extra, chat_type, expire_time }) {
  const gift = {
    kind,
    expires: Math.min(Number(expire_time) || Infinity, state.now() + LONGEST_LIFE),
    info: {
      gift_id: state.uniqueId('gift'), team_id: team.id, player_id: giver.id, player_name: giver.name,
      player_extra: giver.extra, total_count, claimed_players: [], timestamp: state.now(), activity_id, activity_type, extra,
      ...(kind === 'chat' && { chat_type }),
    },
  };
  team.gifts = [...team.gifts.filter(known => known.expires > state.now()), gift];
  teams.say(state, team, giver, CHAT.USER, NOTES[kind].send, '');
  return { info: gift.info };
}
function share(kind, { ask, player, state }) {
  const team = teams.own(state, player, ask.team_id);
  // A pass gives one gift, and so does each pack. If there is one already, the answer to the first request was lost.
  const known = open(kind, state, team).find(({ info }) =>
    info.player_id === player.id && info.activity_id === ask.activity_id && (kind === 'pass' || info.extra === ask.extra));
  if (known) return { info: known.info };
  return give(kind, state, team, person(player), {
    ...ask, total_count: limits.count(ask.total_count, teams.TEAM_CONFIG.member_max), activity_id: limits.key(ask.activity_id),
    activity_type: limits.key(ask.activity_type), extra: limits.look(ask.extra),
  });
}
const open = (kind, state, team) => team.gifts.filter(gift => gift.kind === kind && gift.expires > state.now());
const isLeft = info => info.claimed_players.length < info.total_count;
function take(state, team, gift, member) {
  const { kind, info } = gift;
  info.claimed_players.push(member.id);
  if (!member.robot) (gift.taken ??= bare())[member.id] = state.now();
  teams.say(state, team, member, CHAT.USER, NOTES[kind].claim, '', info.player_name);
}
function claim(kind, { ask, player, state }) {
  const team = teams.own(state, player);
  const gift = open(kind, state, team).find(known => String(known.info.gift_id) === ask.gift_id);
  if (!gift) throw new Refusal(ERROR.PARAMETER, 'no such gift');
  const { info } = gift;
  if (info.player_id === player.id) throw new Refusal(ERROR.TEAM_CAN_NOT_HELP_SELF, 'this is your own gift');
  if (info.claimed_players.includes(player.id)) return { info };
  if (!isLeft(info)) return { info: { gift_id: info.gift_id } };  // without a count: others were faster
  take(state, team, gift, update(state, player, { name: ask.player_name }));
  return { info };
}
// Robots claim their share little by little, and leave the last one to players.
function shareWithRobots(state, team, gift) {
  const { player_id: giver, timestamp, total_count: count, claimed_players: claimed } = gift.info;
  const due = Math.min(Math.floor((state.now() - timestamp) / ROBOT_CLAIMS_EVERY), count - 1, ROBOTS_CLAIM_UP_TO);
  for (const member of team.members)
    if (claimed.length < due && member.robot && ![giver, ...claimed].includes(member.id)) take(state, team, gift, member);
}
// In a team with a robot as its leader, a robot buys a gift of each kind for all once a day, while an event sells it.
function robotsGive(kind, state, team) {
  const today = Math.floor(state.now() / DAY), robots = team.members.filter(member => member.robot);
  if ((team.gave ??= bare())[kind] === today || !robots.some(robot => robot.id === team.leader)) return;
  const now = state.now();
  const sold = schedule(now).find(event =>
    event.activity_type.startsWith(kind === 'pass' ? PASS : LIVES) && event.start_time <= now && now < event.end_time);
  if (!sold) return;
  team.gave[kind] = today;
  const pack = kind === 'chat' && JSON.parse(sold.config).shop[0].ShopId;
  give(kind, state, team, robots[today % robots.length], {
    total_count: teams.TEAM_CONFIG.member_max - 1, activity_id: sold.activity_id, activity_type: sold.activity_type,
    ...(pack && { extra: String(pack), chat_type: LIFE_GIFT, expire_time: sold.end_time }),
  });
}
function list(kind, { ask, player, state }) {
  const team = teams.own(state, player, ask.team_id);
  robotsGive(kind, state, team);
  const gifts = open(kind, state, team);
  for (const gift of gifts) shareWithRobots(state, team, gift);
  // Lists what is left, and for some days also what the player has claimed, because the answer to the claim may have
  // been lost.
  const isTold = ({ info, taken }) =>
    info.claimed_players.includes(player.id) ? state.now() - taken?.[player.id] < teams.TOLD_FOR : isLeft(info);
  return { gift_list: gifts.filter(isTold).map(gift => gift.info) };
}

const pairOf = (state, player, activity) => state.part('pairs').find(pair =>
  pair.activity_id === activity && pair.players.some(side => side.player_id === player.id));
const side = someone => ({ player_id: someone.id, player_name: someone.name, player_extra: someone.extra, score: 0 });
function pair(state, player, id) {
  const found = state.part('pairs').get(id);
  if (!found || !found.players.some(one => one.player_id === player.id))
    throw new Refusal(ERROR.TEAM_PARTNER_NOT_EXIST, 'not your partner');
  return found;
}

module.exports = {
  CSendTeamPassGift: request => share('pass', request),
  CClaimTeamPassGift: request => claim('pass', request),
  CGetPassGiftList: request => list('pass', request),
  CSendTeamChatGift: request => share('chat', request),
  CClaimTeamChatGift: request => claim('chat', request),
  CGetTeamChatGiftList: request => list('chat', request),

  CSendPartnerInvite({ ask, player, state }) {
    const team = teams.own(state, player), invites = state.part('invites'), inviter = person(player);
    let invite = invites.find(open => open.activity_id === ask.activity_id && open.player_id === player.id);
    if (!invite) {
      invite = {
        invite_id: state.uniqueId('invite'), activity_id: limits.key(ask.activity_id), team_id: team.id, player_id: player.id,
        player_name: inviter.name, player_extra: inviter.extra, target_count: 1, timestamp: state.now(),
      };
      // A player who has been paired in the meantime needs no invitation, and will hear about the partner.
      if (!pairOf(state, player, ask.activity_id)) invites.set(String(invite.invite_id), invite);
    }
    return { info: invite };
  },
  CGetPartnerInviteList({ ask, player, state }) {
    const team = teams.own(state, player, ask.team_id);
    return { invite_list: [...state.part('invites').values()].filter(invite =>
      invite.activity_id === ask.activity_id && team.members.some(member => member.id === invite.player_id)) };
  },
  CAcceptPartnerInvite({ ask, player, state }) {
    const invites = state.part('invites');
    if (!limits.key(ask.activity_id)) throw new Refusal(ERROR.TEAM_PARAM_INVALID, 'no event');
    const known = pairOf(state, player, ask.activity_id);
    if (known) return { info: known };  // the answer to the first request was lost
    const self = person(player);
    let other = { id: String(900000 + state.number('partnerRobot')), name: limits.name(ask.robot_name), extra: limits.look(ask.robot_extra) };
    if (ask.invite_id !== '0') {
      const team = teams.own(state, player);
      const invite = invites.get(ask.invite_id);
      if (!invite || !team.members.some(member => member.id === invite.player_id) || invite.player_id === player.id)
        throw new Refusal(ERROR.TEAM_PARTNER_INVITE_NOT_EXIST, 'no such invitation');
      other = person(state.players.get(invite.player_id));
      // Tells the player who sent the invitation who has accepted it.
      teams.say(state, team, { ...self, id: other.id }, CHAT.SYSTEM, NOTE.PARTNER, self.name);
    }
    const made = { pair_id: state.number('pair'), activity_id: ask.activity_id, players: [side(other), side(self)] };
    state.part('pairs').set(String(made.pair_id), made);
    for (const [id, invite] of invites)
      if (invite.activity_id === ask.activity_id && [other.id, player.id].includes(invite.player_id)) invites.delete(id);
    return { info: made };
  },
  CUpdatePartnerScore({ ask, player, state }) {
    const own = pair(state, player, ask.pair_id).players.find(one => one.player_id === player.id);
    own.score = Math.max(own.score, limits.count(ask.score));  // requests may arrive in the wrong order
    return {};
  },
  CGetPartnerTotalScore: ({ ask, player, state }) => ({
    score: pair(state, player, ask.pair_id).players.reduce((sum, one) => sum + one.score, 0),
  }),
  CGetMyPartnerPairInfo: ({ ask, player, state }) => ({ pair_info: pairOf(state, player, ask.activity_id) }),

  // What the team has collected together in an event.
  CGetTeamActivityInfo: ({ ask, player, state }) => ({
    info: collected(teams.own(state, player, ask.team_id), limits.key(ask.activity_id)),
  }),
  CUpdateTeamActivity({ ask, player, state }) {
    const team = teams.own(state, player, ask.team_id), known = collected(team, limits.key(ask.activity_id));
    const now = update(state, player, { name: ask.player_name, extra: ask.player_extra });
    let own = known.members.find(member => member.player_id === player.id);
    if (!own) known.members.push(own = { player_id: player.id, progress: 0 });
    Object.assign(own, { name: now.name, player_extra: now.extra, progress: own.progress + limits.count(ask.increment) });
    return { info: collected(team, ask.activity_id) };
  },
};

// Some robots keep pace with the player who has collected the most: each collects this share of that player's number.
const ROBOTS_PACE = [1.2, 0.9, 0.6, 0.3];
function collected(team, activity) {
  team.activities ??= bare();
  const known = (team.activities[activity] ??= { team_id: team.id, activity_id: activity, progress: 0, members: [] });
  const robots = team.members.filter(member => member.robot).slice(0, ROBOTS_PACE.length);
  const isRobot = member => robots.some(robot => robot.id === member.player_id);
  const best = Math.max(0, ...known.members.filter(member => !isRobot(member)).map(member => member.progress));
  robots.forEach((robot, i) => {
    let own = known.members.find(member => member.player_id === robot.id);
    if (!own) known.members.push(own = { player_id: robot.id, progress: 0 });
    own.progress = Math.max(own.progress, Math.floor(best * ROBOTS_PACE[i]));
    Object.assign(own, { name: robot.name, player_extra: robot.extra });
  });
  known.progress = known.members.reduce((sum, member) => sum + member.progress, 0);
  return known;
}
