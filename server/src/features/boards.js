'use strict';
// Leaderboards of the seasons and of live events. They are filled up with robots.
const { robot, person } = require('../people');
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

function rank(rows, offset, count) {
  const sorted = rows.sort((a, b) => b.score - a.score).map((row, i) => ({ ...row, rank: i + 1 }));
  const first = limits.count(offset);
  return { sorted, window: sorted.slice(first, first + (limits.count(count) || sorted.length)) };
}
const mine = (sorted, key, player) => sorted.find(row => row[key] === player.id);

// --- seasons
const playerRow = (someone, team) => ({
  leader_board_entry_id: someone.id,
  score: someone.level,
  extra: JSON.stringify({
    PlayerId: Number(someone.id), PlayerName: someone.name, TeamId: team ? Number(team.id) : 0,
    TeamName: team ? team.name : '', Badge: team ? team.badge : 1, PlayerExtra: someone.extra,
  }),
});
// Returns the level that somebody had reached by the end of a season, or 0 if they didn't play in it. For past seasons,
// the levels of robots are up to 29% lower.
function levelIn(state, key, someone) {
  if (!someone.robot) return state.players.peek(someone.id)?.levels?.[key] ?? 0;
  if (key === season(state.now()).key) return someone.level;
  const when = parseInt(key.replace('_', '')) || 0;
  return Math.ceil(someone.level * (1 - ((Number(someone.id) * 13 + when) % 30) / 100));
}
function players(state, key = season(state.now()).key) {
  const teamOf = new Map(teams.all(state).flatMap(team => team.members.map(member => [member.id, team])));
  const everyone = [...Array.from({ length: ROBOTS }, (_, i) => robot(i)), ...[...state.players.values()].map(person)];
  return everyone.map(someone => ({ ...someone, level: levelIn(state, key, someone) })).filter(someone => someone.level)
    .map(someone => playerRow(someone, teamOf.get(someone.id)));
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
function eventRows(state, known) {
  const rows = [...rowsOf(state, known.id)];
  const played = Math.max(0, Math.min(state.now(), known.end || Infinity) - known.since);
  const pace = Math.min(1, 0.3 + played / (12 * 3600000));  // the robots need time to collect their points, too
  const leads = (LEVELS[known.id.split('-')[0]] ?? EXCHANGES) * (10 + 15 * (played / DAY));
  const best = rows.reduce((most, [, row]) => Math.max(most, row.score), 0);
  const others = rivals(known.id, best, { count: ROBOTS, least: 20, leads }).map(someone => ({
    leaderboard_entry_id: someone.id,
    score: Math.floor(someone.score * pace),
    extra: JSON.stringify({ name: someone.name, ...JSON.parse(someone.extra) }),
  }));
  const people = rows.map(([id, row]) =>
    ({ leaderboard_entry_id: id, score: row.score, extra: row.extra, updated_at: row.at }));
  return [...others, ...people].map(row => ({ ...row, leaderboard_id: known.id }));
}

module.exports = {
  CGetLeaderBoard({ ask, player, state }) {
    const [, ofTeams, key] = /^(?:(team_)|player_global_)?(.*)$/s.exec(limits.key(ask.leader_board_id));
    if (ofTeams) {
      const isOver = key !== season(state.now()).key;
      const rows = teams.all(state).map(team => ({
        leader_board_entry_id: team.id,
        score: team.members.reduce((sum, member) => sum + (isOver ? levelIn(state, key, member) : member.level), 0),
        extra: JSON.stringify({ TeamId: Number(team.id), TeamName: team.name, Badge: team.badge }),
      }));
      const { sorted, window } = rank(rows, ask.offset, ask.limit), own = teams.ofPlayer(state, player);
      return { leader_board_entries: window, me: own && mine(sorted, 'leader_board_entry_id', own) };
    }
    const { sorted, window } = rank(players(state, key), ask.offset, ask.limit);
    return { leader_board_entries: window, me: mine(sorted, 'leader_board_entry_id', player) };
  },
  CGetLocalLeaderBoard({ ask, player, state }) {
    const { sorted, window } = rank(players(state).filter((_, i) => i % 3 === 0 || i >= ROBOTS), ask.offset, ask.limit);
    return {
      leader_boards: { [ask.country_code || 'US']: { leader_board_entries: window } },
      me: mine(sorted, 'leader_board_entry_id', player),
    };
  },
  // Returns all past seasons in which somebody has played on this server, and the last one in any case.
  CGetHallOfFame({ state }) {
    const { key, lastKey } = season(state.now());
    const played = [...state.players.values()].flatMap(player => Object.keys(player.levels ?? {}));
    const over = [...new Set([lastKey, ...played])].filter(known => known !== key);
    return { entries: over.map(known =>
      ({ season_key: 'player_global_' + known, top_entries: rank(players(state, known), 0, 3).window })) };
  },

  CListMultipleLeaderboards({ ask, player, state }) {
    const leaderboards = {};
    for (const query of limits.few(ask.query_list, AT_ONCE)) {
      const known = board(state, player, query.update_data || query);
      const { sorted, window } = rank(eventRows(state, known), query.offset, query.count);
      leaderboards[query.leaderboard_type] = {
        leaderboard_entries: window,
        me: mine(sorted, 'leaderboard_entry_id', player),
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
