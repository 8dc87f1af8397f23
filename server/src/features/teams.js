'use strict';
const { Refusal, ERROR } = require('../refusal');
const { person, update } = require('../people');
const { season } = require('../seasons');
const limits = require('../limits');
const teams = require('../team_store');

const HELP_PAUSE = teams.TEAM_CONFIG.ask_help_cool_down_time * 1000;
const TELLS_AGAIN_AFTER = 30 * 1000;
const PAGE = 50;
const MOST_SENT = 50;  // lives that the server knows a player to have sent

const sum = (members, value) => members.reduce((total, member) => total + value(member), 0);
const short = (state, team) => ({
  team_id: team.id, name: team.name, description: team.description, badge: team.badge, require_level: team.requireLevel,
  member_count: team.members.length, leader_id: team.leader, score: sum(team.members, member => member.level),
  weekly_helps: sum(team.members, member => teams.weeklyHelps(state, member)),
});
const full = (state, team) => ({
  ...short(state, team),
  members: [...team.members].sort((a, b) => b.level - a.level).map(member => ({
    player_id: member.id, name: member.name, level: member.level, join_timestamp: member.joined,
    player_extra: member.extra, member_type: member.id === team.leader ? 2 : 0, score: member.level,
    weekly_helps: teams.weeklyHelps(state, member),
    last_online_timestamp: member.seen || member.joined,
  })),
});

function leading(state, player, id) {
  const team = teams.own(state, player, id);
  if (team.leader !== player.id) throw new Refusal(ERROR.TEAM_NOT_LEADER, 'only the leader may do that');
  return team;
}
// Reads the fields that are common to the requests for creating and for changing a team.
function readForm({ description: told, badge = 1, require_level: requireLevel }) {
  const { team_desc_max: longest, badge_index_max: badges } = teams.TEAM_CONFIG, description = limits.text(told);
  if (description.length > longest || badge < 0 || badge > badges || requireLevel !== limits.count(requireLevel))
    throw new Refusal(ERROR.TEAM_PARAM_INVALID, 'invalid team settings');
  return { description, requireLevel };
}
const mayNotAsk = (state, player) => state.pauses(player.nextHelp, HELP_PAUSE);
// Updates what others see of the player, also in the team.
function refresh(state, player, news) {
  const now = update(state, player, news), team = teams.ofPlayer(state, player);
  if (team) Object.assign(team.members.find(member => member.id === player.id), now, { seen: state.now() });
  return now;
}

module.exports = {
  CCreateTeam({ ask, player, state }) {
    if (teams.ofPlayer(state, player)) throw new Refusal(ERROR.TEAM_ALREADY_IN_TEAM, 'already in a team');
    const form = { ...readForm(ask), name: limits.text(ask.name), badge: ask.badge };
    if (!form.name.trim() || form.name.length > teams.TEAM_CONFIG.team_name_max)
      throw new Refusal(ERROR.TEAM_PARAM_INVALID, 'invalid name');
    if (teams.all(state).some(team => team.name.toLowerCase() === form.name.toLowerCase()))
      throw new Refusal(ERROR.TEAM_NAME_DUPLICATE, 'team name already taken');
    const founder = refresh(state, player, { name: ask.player_name, level: ask.player_level, country: ask.country_code });
    const team = teams.create(state, form, [{ ...founder, joined: state.now() }]);
    teams.tell(state, team, founder, teams.NOTE.CREATE);
    return { team_info: full(state, team) };
  },
  CGetRecommendTeams({ ask, state }) {
    const open = teams.all(state).filter(team => team.requireLevel <= ask.player_level &&
      team.members.length < teams.TEAM_CONFIG.member_max);
    const page = limits.count(ask.page);
    return { teams: open.slice(page * PAGE, (page + 1) * PAGE).map(team => short(state, team)) };
  },
  CQueryTeamList({ ask, state }) {
    const text = ask.name.toLowerCase(), found = teams.all(state).filter(team => team.name.toLowerCase().includes(text));
    return { teams: found.slice(0, PAGE).map(team => short(state, team)) };
  },
  CGetTeamDetail: ({ ask, state }) => ({ team_info: full(state, teams.find(state, ask.team_id)) }),
  CJoinTeam({ ask, player, state }) {
    const team = teams.find(state, ask.team_id), before = teams.ofPlayer(state, player);
    if (before === team) return { team_info: full(state, team) };
    if (team.members.length >= teams.TEAM_CONFIG.member_max) throw new Refusal(ERROR.TEAM_MEMBER_FULL, 'the team is full');
    if (ask.player_level < team.requireLevel) throw new Refusal(ERROR.TEAM_PLAYER_LEVEL_NOT_ENOUGH, 'level too low');
    if (before) teams.leave(state, before, player.id);
    update(state, player, { name: ask.player_name, level: ask.player_level, extra: ask.player_extra });
    teams.join(state, team, player);
    return { team_info: full(state, team) };
  },
  CLeaveTeam({ ask, player, state }) {
    teams.leave(state, teams.own(state, player, ask.team_id), player.id);
    return {};
  },
  CKickMember({ ask, player, state }) {
    const team = leading(state, player, ask.team_id);
    if (ask.player_id === player.id) throw new Refusal(ERROR.TEAM_PARAM_INVALID, 'leaders cannot kick themselves');
    teams.leave(state, team, ask.player_id, teams.NOTE.KICK);
    return { team_info: full(state, team) };
  },
  CModifyTeamInfo({ ask, player, state }) {
    const form = readForm(ask);
    Object.assign(leading(state, player, ask.team_id), form);
    return {};
  },
  CGetMyTeamInfo({ player, state }) {
    const team = teams.ofPlayer(state, player) && teams.own(state, player), now = season(state.now());
    return {
      config: teams.TEAM_CONFIG,
      player_name: person(player).name,
      next_ask_help_timestamp: mayNotAsk(state, player) ? player.nextHelp : 0,
      current_season_key: now.key,
      last_season_key: now.lastKey,
      current_season_start_timestamp: now.start,
      current_season_end_timestamp: now.end,
      ...(team && {
        team_id: team.id, team_name: team.name, team_badge: team.badge,
        unread_chat_count: teams.unread(player, team),
        can_help_count: team.helps.filter(help => help.player_id !== player.id && !help.helpers.includes(player.id)).length,
      }),
    };
  },
  CModifyPlayerName({ ask, player, state }) {
    if (!ask.new_name.trim()) throw new Refusal(ERROR.TEAM_PARAM_INVALID, 'invalid name');
    refresh(state, player, { name: ask.new_name });
    return {};
  },
  CUpdatePlayerInfo({ ask, player, state }) {
    refresh(state, player, { level: ask.player_level, name: ask.player_name, extra: ask.player_extra, country: ask.country_code });
    return {};
  },
  CTeamPing: ({ state }) => ({ timestamp: state.now() }),
  CTeamDebug({ ask, player }) {
    if (ask.action_type !== 1) throw new Refusal(ERROR.UNKNOWN, 'this server only supports clearing the help pause');
    player.nextHelp = 0;
    return {};
  },
  CGetSeasonKey({ state }) {
    const now = season(state.now());
    return { current_season_key: now.key, last_season_key: now.lastKey, current_season_end_timestamp: now.end };
  },

  // --- lives that members send each other
  CAskHelp({ ask, player, state }) {
    const team = teams.own(state, player, ask.team_id);
    if (mayNotAsk(state, player)) throw new Refusal(ERROR.TEAM_ASK_HELP_COOL_DOWN, 'asked again too early');
    player.nextHelp = state.now() + HELP_PAUSE;
    return { next_ask_help_timestamp: player.nextHelp, help_info: teams.askHelp(state, team, person(player)) };
  },
  CSendHelp({ ask, player, state }) {
    if (player.sent?.includes(ask.help_id)) return {};  // the answer to the first request was lost
    const team = teams.own(state, player), help = team.helps.find(open => String(open.help_id) === ask.help_id);
    if (!help) throw new Refusal(ERROR.TEAM_ALREADY_HELPED, 'already fulfilled by others');
    if (help.player_id === player.id) throw new Refusal(ERROR.TEAM_CAN_NOT_HELP_SELF, 'you cannot help yourself');
    if (help.helpers.includes(player.id)) throw new Refusal(ERROR.TEAM_ALREADY_HELPED, 'already helped');
    teams.giveHelp(state, team, help, update(state, player, { name: ask.player_name }));
    player.sent = [...(player.sent ?? []), ask.help_id].slice(-MOST_SENT);
    return {};
  },
  CGetHelpList: ({ ask, player, state }) => ({ help_list: teams.own(state, player, ask.team_id).helps }),
  // An answer may be lost, so each help is reported for some days; the game knows which ones it has had. It isn't
  // repeated within TELLS_AGAIN_AFTER, because a game that asks twice at once needs it only once.
  CGetMyHelpInfo({ player, state }) {
    if (teams.ofPlayer(state, player)) teams.own(state, player);
    const now = state.now(), known = (player.helps ?? []).filter(help => !help.told || now - help.told < teams.TOLD_FOR);
    const due = known.filter(help => !state.pauses(help.told + TELLS_AGAIN_AFTER, TELLS_AGAIN_AFTER));
    player.helps = known;
    for (const help of due) help.told ??= now;
    return { help_list: due.map(({ told, ...help }) => help) };
  },
};
