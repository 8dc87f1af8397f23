'use strict';
// Leaderboards of the seasons and of live events. They are filled up with robots.
const { robot, person, update } = require('../people');
const { rivals } = require('../rivals');
const { schedule } = require('../calendar');
const { season } = require('../seasons');
const teams = require('../team_store');
const limits = require('../limits');

const DAY = 24 * 3600 * 1000;
const AT_ONCE = 20;  // boards in one request, at most
const ROBOTS = 120;  // more than the 100 places with a season's badge, so that nobody gets one by being last
// How many points a won level brings on average, by the kind of board; EXCHANGES is for all other kinds. In some
// events, players get these points later, for what they have collected in levels.
const LEVELS = { super_star: 6, monopoly: 11, happy_food: 21 }, EXCHANGES = 5;

// Ranks entries with the fields `id` and `score`. Returns those that a request asks for, and the one with the id `own`.
// The rows of the answer are only made from these, because that takes much longer than sorting thousands of entries.
function rank(entries, offset, count, own) {
  entries.sort((a, b) => b.score - a.score).forEach((entry, i) => { entry.rank = i + 1; });
  const first = limits.count(offset);
  return {
    window: entries.slice(first, first + (limits.count(count) || entries.length)),
    me: entries.find(entry => entry.id === own),
  };
}

// --- seasons
// Returns the robots of a season: one out of every ten, so that some of them are in teams. Their levels never change, so
// they only come back ten seasons later.
function robotsOf(key) {
  const [year, month] = (key.match(/\d+/g) ?? []).map(Number);
  const turn = Math.floor((year * 12 + month) / 3) || 0;
  return Array.from({ length: ROBOTS }, (_, i) => robot(i * 10 + ((turn + i) % 10)));
}
// Enters a player in the running season with the level that they already have. Otherwise they would be last, with 0,
// until they win their next level.
function enter(state, player) {
  const level = player.person?.level;
  if (level && !player.levels?.[season(state.now()).key]) update(state, player, { level });
}
// Returns everybody who played in a season, with the level that they had reached by its end.
function players(state, key = season(state.now()).key) {
  return [...robotsOf(key), ...state.players.values()]
    .map(someone => ({ id: someone.id, score: someone.robot ? someone.level : someone.levels?.[key], someone }))
    .filter(({ score }) => score);
}
// Returns the teams with the sum of their members' levels. The last season keeps the sums that it had when somebody first
// asked for them, because members come and go.
function teamEntries(state, key) {
  const entries = teams.all(state).map(team =>
    ({ id: team.id, score: team.members.reduce((sum, { level }) => sum + level, 0), team }));
  if (key !== season(state.now()).lastKey) return entries;
  const ended = state.part('team_seasons');
  const scores = ended.peek(key) ?? ended.add(key, Object.fromEntries(entries.map(({ id, score }) => [id, score])));
  return entries.map(entry => ({ ...entry, score: scores[entry.id] })).filter(({ score }) => score);
}
function rankPlayers(state, entries, offset, count, own) {
  const { window, me } = rank(entries, offset, count, own);
  const teamOf = teams.ofPlayers(state, window.concat(me ?? []).map(({ id }) => id));
  const row = ({ id, score, rank, someone }) => {
    const { name, extra } = someone.robot ? someone : person(someone), team = teamOf.get(id);
    return {
      leader_board_entry_id: id, score, rank,
      extra: JSON.stringify({
        PlayerId: Number(id), PlayerName: name, TeamId: team ? Number(team.id) : 0, TeamName: team ? team.name : '',
        Badge: team ? team.badge : 1, PlayerExtra: extra,
      }),
    };
  };
  return { window: window.map(row), me: me && row(me) };
}

// --- events: one board for each run of each event. After its end nobody can join or score, and the robots stand still.
const rowsOf = (state, id) => state.part('boards/' + id);  // by player

// Returns how a player appears on a board: name and look as JSON, or nothing if they are unreadable. The game then
// shows a default face.
function card(extra) {
  try {
    const { name = '', ...look } = JSON.parse(limits.look(extra));
    return JSON.stringify({ name: limits.name(name), ...look });
  } catch {
    return '';
  }
}
function board(state, player, { leaderboard_type: type, unique_args: args, score, extra }) {
  const id = limits.key([type, ...Object.values(args || {})].join('-'));
  const run = schedule(state.now()).find(activity => activity.activity_id === args?.ActivityId);
  // The robots have played since the run began, even if nobody has asked for the board until now.
  const boards = state.part('boards');
  const known = boards.get(id) ?? boards.add(id, { id, since: run?.start_time ?? state.now() });
  known.end = run?.end_time ?? known.end;  // the run may have been extended
  if (known.end && state.now() >= known.end) return known;
  const rows = rowsOf(state, id), own = rows.get(player.id) ?? rows.add(player.id, { score: 0 });
  if (score !== undefined) {
    const now = limits.score(score);
    // Requests may arrive in the wrong order, so the higher score counts.
    if (now >= own.score) Object.assign(own, { score: now, extra: card(extra), at: state.now() });
  }
  return known;
}
function eventEntries(state, known) {
  const rows = [...rowsOf(state, known.id)];
  const played = Math.max(0, Math.min(state.now(), known.end || Infinity) - known.since);
  const pace = Math.min(1, 0.3 + played / (12 * 3600000));  // the robots need time to collect their points, too
  const leads = (LEVELS[known.id.split('-')[0]] ?? EXCHANGES) * (10 + 15 * (played / DAY));
  const best = rows.reduce((most, [, row]) => Math.max(most, row.score), 0);
  const others = rivals(known.id, best, { count: ROBOTS, least: 20, leads }).map(({ id, name, extra, score }) =>
    ({ id, score: Math.floor(score * pace), extra: JSON.stringify({ name, ...JSON.parse(extra) }) }));
  return [...others, ...rows.map(([id, { score, extra, at }]) => ({ id, score, extra, at }))];
}

module.exports = {
  CGetLeaderBoard({ ask, player, state }) {
    const [, ofTeams, key] = /^(?:(team_)|player_global_)?(.*)$/s.exec(limits.key(ask.leader_board_id));
    enter(state, player);
    if (ofTeams) {
      const { window, me } = rank(teamEntries(state, key), ask.offset, ask.limit, teams.ofPlayer(state, player)?.id);
      const row = ({ id, score, rank, team }) => ({
        leader_board_entry_id: id, score, rank,
        extra: JSON.stringify({ TeamId: Number(id), TeamName: team.name, Badge: team.badge }),
      });
      return { leader_board_entries: window.map(row), me: me && row(me) };
    }
    const { window, me } = rankPlayers(state, players(state, key), ask.offset, ask.limit, player.id);
    return { leader_board_entries: window, me };
  },
  CGetLocalLeaderBoard({ ask, player, state }) {
    enter(state, player);
    const near = players(state).filter((_, i) => i % 3 === 0 || i >= ROBOTS);
    const { window, me } = rankPlayers(state, near, ask.offset, ask.limit, player.id);
    return { leader_boards: { [ask.country_code || 'US']: { leader_board_entries: window } }, me };
  },
  // Returns all past seasons in which somebody has played on this server, and the last one in any case.
  CGetHallOfFame({ state }) {
    const { key, lastKey } = season(state.now());
    const played = [...state.players.values()].flatMap(player => Object.keys(player.levels ?? {}));
    const over = [...new Set([lastKey, ...played])].filter(known => known !== key);
    return { entries: over.map(known =>
      ({ season_key: 'player_global_' + known, top_entries: rankPlayers(state, players(state, known), 0, 3).window })) };
  },

  CListMultipleLeaderboards({ ask, player, state }) {
    const leaderboards = {};
    for (const query of limits.few(ask.query_list, AT_ONCE)) {
      const known = board(state, player, query.update_data || query);
      const { window, me } = rank(eventEntries(state, known), query.offset, query.count, player.id);
      const row = ({ id, score, rank, extra, at }) =>
        ({ leaderboard_id: known.id, leaderboard_entry_id: id, score, rank, extra, updated_at: at });
      leaderboards[query.leaderboard_type] = {
        leaderboard_entries: window.map(row),
        me: me && row(me),
        info: { leaderboard_id: known.id, created_at: known.since },
        current_leaderboard_id: known.id,
      };
    }
    return { leaderboards };
  },
  CUpdateMultipleLeaderboards({ ask, player, state }) {
    for (const data of limits.few(ask.data_list, AT_ONCE)) board(state, player, data);
    return {};
  },
  CQuitMultipleLeaderboards({ ask, player, state }) {
    for (const id of state.part('boards').keys())
      if (ask.leaderboard_type_list.some(type => id === type || id.startsWith(type + '-'))) rowsOf(state, id).delete(player.id);
    return {};
  },
};
