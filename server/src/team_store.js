'use strict';
// Teams, and what their members see of each other. Some members are robots, which help others and ask for help
// themselves.
const { Refusal, ERROR } = require('./refusal');
const { robot, callAnew, person, TEAMS } = require('./people');

const MINUTE = 60 * 1000;
const WEEK = 7 * 24 * 60 * MINUTE;
const MEMBERS_MAX = 30;
const HELP_TARGET = 5;
const ROBOT_HELPS_AFTER = MINUTE / 2;
const ROBOT_ANSWERS_AFTER = MINUTE / 4;
const TOLD_FOR = 3 * 24 * 60 * MINUTE;  // how long gifts and helps are reported again, in case an answer was lost
const ROBOT_ASKS_EVERY = 20 * MINUTE;
const ROBOT_JOINS_EVERY = 3 * MINUTE;
const ROBOTS_JOIN_UP_TO = 10;
const FIRST_GUEST = 400;  // the first members of the teams have lower numbers
// Where the ids of sent lives begin. The game refuses ids that it knows, and its free lives have the ids 1 to 4 or the
// time in ms.
const FIRST_SENT = 1e15;
const TEAM_CONFIG = {
  unlock_level: 20, create_coins: 50, member_max: MEMBERS_MAX, team_name_min: 3, team_name_max: 32, player_name_min: 3,
  player_name_max: 32, ask_help_cool_down_time: 4 * 3600, help_target_count: HELP_TARGET, help_target_reward: 1,
  badge_index_max: 40, team_desc_max: 100, leader_leave_free: true,
};
const SMALL_TALK = ['Good morning, team!', 'Thanks for the lives!', 'Who else is stuck on a hard one today?',
  'Three in a row without a booster!', 'Back later, have fun.', 'My garden is nearly done.'];
const ANSWERS = ['Same here!', 'You can do it!', 'Haha, yes!', 'Good luck with your next level!', 'Well said!'];
const CHAT = { USER: 0, SYSTEM: 1 };
const NOTE = {
  CREATE: 1, JOIN: 2, LEAVE: 3, SEND_PASS_GIFT: 6, CLAIM_PASS_GIFT: 7, KICK: 10, NEW_LEADER: 11, SEND_LIFE_GIFT: 14,
  CLAIM_LIFE_GIFT: 15, PARTNER: 17,
};

const met = new WeakSet();  // the teams whose robots have been renamed since the server's start
function store(state) {
  const teams = state.part('teams');
  if (!met.has(teams)) for (const id of teams.keys()) teams.get(id).members.forEach(callAnew);
  met.add(teams);
  if (teams.size) return teams;
  Object.entries(TEAMS).forEach(([name, description], i) => {
    const members = Array.from({ length: 4 + ((i * 5) % 20) }, (_, n) => ({ ...robot(i * 30 + n), joined: state.now() }));
    create(state, { name, description, badge: 1 + ((i * 7) % 40), requireLevel: 0 }, members);
  });
  return teams;
}
function create(state, { name, description, badge, requireLevel }, members) {
  const id = String(state.number('team'));
  return state.part('teams').add(id, { id, name, description, badge, requireLevel, leader: members[0].id, since: state.now(),
    members, helps: [], gifts: [], chat: [] });
}

const all = state => [...store(state).values()];  // only for reading
const ofPlayer = (state, player) => store(state).find(team => team.members.some(member => member.id === player.id));
// Returns the teams of these players by player, only for reading.
function ofPlayers(state, ids) {
  const wanted = new Set(ids), found = new Map();
  for (const team of all(state)) for (const { id } of team.members) if (wanted.has(id)) found.set(id, team);
  return found;
}
function find(state, id) {
  const team = store(state).get(id);
  if (!team) throw new Refusal(ERROR.TEAM_NOT_EXIST, 'no such team');
  return team;
}
// Returns the player's own team, after its robots have caught up. Refuses players without a team, and requests that
// name another one.
function own(state, player, id) {
  const team = ofPlayer(state, player);
  if (!team || (id !== undefined && team.id !== id)) throw new Refusal(ERROR.TEAM_NOT_MEMBER, 'not your team');
  live(state, team);
  return team;
}

// `about` is the name that the game puts into its own text for the note.
function say(state, team, member, type, note, text, about = '0') {
  team.chat.push({
    chat_id: state.uniqueId('chat'), user_id: member.id, user_name: member.name, user_head: about, chat_type: type,
    content_type: note, content: text, timestamp: Math.floor(state.now() / 1000), extra: member.extra,
  });
  team.chat = team.chat.slice(-300);
}
// The game has its own texts for all notes. For these, its earlier versions show the server's text.
const WORDS = {
  [NOTE.KICK]: name => `${name} had to leave the team`,
  [NOTE.NEW_LEADER]: name => `${name} leads the team now`,
};
function tell(state, team, member, note) {
  say(state, team, member, CHAT.SYSTEM, note, WORDS[note] ? WORDS[note](member.name) : member.name);
}

const unread = (player, team) =>
  team.chat.filter(line => line.chat_type === CHAT.USER && line.user_id !== player.id && line.chat_id > (player.read || 0)).length;
function read(state, player) {
  player.read = state.next.get('chat') || 0;
}

function join(state, team, player) {
  read(state, player);  // earlier messages don't count as unread
  team.members.push({ ...person(player), joined: state.now() });
  tell(state, team, person(player), NOTE.JOIN);
  const host = team.members.find(member => member.robot);
  if (host) say(state, team, host, CHAT.USER, 0, `Welcome, ${person(player).name}!`);
}
function leave(state, team, id, note = NOTE.LEAVE) {
  const gone = team.members.find(member => member.id === id);
  if (!gone) throw new Refusal(ERROR.TEAM_MEMBER_NOT_EXIST, 'no such member');
  team.members = team.members.filter(member => member !== gone);
  team.helps = team.helps.filter(help => help.player_id !== id);
  tell(state, team, gone, note);
  if (!team.members.length) store(state).delete(team.id);
  else if (team.leader === id) {
    const next = team.members.find(member => !member.robot) ?? team.members[0];  // players before robots
    team.leader = next.id;
    tell(state, team, next, NOTE.NEW_LEADER);
  }
}
// Deletes all messages from and notes about a player, in earlier teams, too.
function forget(state, id) {
  for (const { id: team, chat } of all(state))
    if (chat.some(line => line.user_id === id)) find(state, team).chat = chat.filter(line => line.user_id !== id);
}

function askHelp(state, team, member) {
  team.helps = team.helps.filter(help => help.player_id !== member.id);
  const help = {
    help_id: state.uniqueId('help'), team_id: team.id, player_id: member.id, player_name: member.name,
    target_count: HELP_TARGET, helpers: [], timestamp: state.now(), player_extra: member.extra,
  };
  team.helps.push(help);
  return help;
}
const week = state => Math.floor(state.now() / WEEK);
const weeklyHelps = (state, member) => (member.helped && member.helped.week === week(state) ? member.helped.count : 0);
function giveHelp(state, team, help, giver) {
  help.helpers.push(giver.id);
  const member = team.members.find(known => known.id === giver.id);
  member.helped = { week: week(state), count: weeklyHelps(state, member) + 1 };
  if (help.helpers.length >= help.target_count) team.helps = team.helps.filter(open => open !== help);
  const thankful = team.members.find(known => known.robot && known.id === help.player_id);
  if (thankful && !giver.robot) say(state, team, thankful, CHAT.USER, 0, `Thank you, ${giver.name}!`);
  const asker = state.players.get(help.player_id);
  if (asker)
    (asker.helps ??= []).push({
      send_id: FIRST_SENT + state.uniqueId('sent'), send_player_id: giver.id, ask_player_id: asker.id, send_player_name: giver.name,
      send_time: state.now(), send_player_extra: giver.extra,
    });
}

// Catches up on what the robots have done since the team was last asked for: they join, help, and chat now and then.
function live(state, team) {
  robotsJoin(state, team);
  const robots = team.members.filter(member => member.robot);
  if (!robots.length) return;
  for (const help of [...team.helps]) robotsHelp(state, team, help, robots);
  robotsAnswer(state, team, robots);
  if (state.pauses(team.asked + ROBOT_ASKS_EVERY, ROBOT_ASKS_EVERY)) return;
  team.asked = state.now();
  const turn = Math.floor(team.asked / ROBOT_ASKS_EVERY), who = robots[turn % robots.length];
  askHelp(state, team, who);
  say(state, team, who, CHAT.USER, 0, longestUnsaid(team, SMALL_TALK));
}
const longestUnsaid = (team, lines) => {
  const saidAt = line => team.chat.findLastIndex(said => said.content === line);
  return lines.reduce((found, line) => saidAt(line) < saidAt(found) ? line : found);
};
function robotsJoin(state, team) {
  team.since = Math.min(team.since, state.now());  // the clock may have run ahead before
  while (team.members.length < Math.min((state.now() - team.since) / ROBOT_JOINS_EVERY, ROBOTS_JOIN_UP_TO)) {
    const guest = robot(FIRST_GUEST + state.number('guest'));
    team.members.push({ ...guest, level: Math.max(guest.level, team.requireLevel), joined: state.now() });
    tell(state, team, guest, NOTE.JOIN);
  }
}
// If the last message was written by a player who is still in the team, a robot answers it after a moment.
function robotsAnswer(state, team, robots) {
  const last = team.chat.filter(line => line.chat_type === CHAT.USER).pop();
  if (!last || last.content_type || !team.members.some(member => !member.robot && member.id === last.user_id)) return;
  if (state.pauses(last.timestamp * 1000 + ROBOT_ANSWERS_AFTER, ROBOT_ANSWERS_AFTER)) return;
  const greets = /^(hi|hey|hello|good (morning|evening))\b/i.test(last.content);
  say(state, team, robots[last.chat_id % robots.length], CHAT.USER, 0,
    greets ? `Hi, ${last.user_name}!` : longestUnsaid(team, ANSWERS));
}
function robotsHelp(state, team, help, robots) {
  help.timestamp = Math.min(help.timestamp, state.now());
  const due = Math.floor((state.now() - help.timestamp) / ROBOT_HELPS_AFTER);
  for (const helper of robots) {
    if (help.helpers.length >= Math.min(due, help.target_count)) return;
    if (helper.id !== help.player_id && !help.helpers.includes(helper.id)) giveHelp(state, team, help, helper);
  }
}

module.exports = {
  TEAM_CONFIG, TOLD_FOR, CHAT, NOTE, all, store, create, ofPlayer, ofPlayers, find, own, say, tell, unread, read, join, leave,
  forget, askHelp, weeklyHelps, giveHelp,
};
