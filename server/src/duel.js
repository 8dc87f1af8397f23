'use strict';
// Finds an opponent for each duel, a player or after some seconds a robot, and passes messages between the two boards.
const { Session } = require('./session');
const { robot } = require('./people');
const { rows } = require('./tables');
const limits = require('./limits');
const scores = require('./duel_scores');

const PLAYER = { INIT: 0, NORMAL: 1, OFFLINE: 2, LEAVE: 3, GAME_OVER: 4 };
const CLEARED = 3;  // the result_type of a board that was cleared
const PICK = 1;     // the cmd_type of a picked toy; the only other command is a booster
const ROBOT_AFTER = 4;     // seconds
const GONE_AFTER = 30000;  // ms without a connection, or without entering the duel
const TELLS_WITHIN = 15000;  // ms after the player has left; then an unreported duel against a robot counts as lost
const ROBOTS = 100;
const pick = list => list[Math.floor(Math.random() * list.length)];

function open(tools) {
  const { state } = tools;
  const waiting = new Map();  // player id -> { player, session, ask, timer }
  const rooms = new Map();    // player id -> the room that the player is in, or invited to
  const sessions = { match: new Map(), room: new Map() };

  // --- looking for somebody
  function stopWaiting(id) {
    const entry = waiting.get(id);
    if (entry) clearTimeout(entry.timer);
    waiting.delete(id);
    return entry;
  }
  function startMatch(player, session, ask) {
    stopWaiting(player.id);
    Object.assign(ask, { name: limits.name(ask.name), player_extra: limits.look(ask.player_extra) });
    const side = { player, session, ask };
    const fits = known => known.ask.activity_id === ask.activity_id && known.session.connected;
    const other = [...waiting.values()].find(fits);
    if (other) return pair(side, stopWaiting(other.player.id));
    if (!ask.no_robot) side.timer = setTimeout(() => meetRobot(player.id), (tools.robots ?? ROBOT_AFTER) * 1000);
    waiting.set(player.id, side);
  }
  // The more duels a player has won in a row, the better the robot.
  function skill(won) {
    const robots = scores.settings(state).robot ?? [{ Order: 1 }];
    return robots[Math.min(Math.max(won, 0), robots.length - 1)].Order;
  }
  const anyLevel = () => pick(rows('PVPConfig/layoutpvp')).Id;
  function pair(...sides) {
    const level_id = anyLevel(), room = newRoom(sides, level_id);
    const players = sides.map(({ player, ask }) =>
      ({ player_id: player.id, name: ask.name, extra: ask.player_extra, win_count: ask.win_count }));
    for (const { session } of sides)
      session.push('PMatchSuccess', { players, room_address: tools.requests.address, level_id });
    const missing = () => room.ids.filter(id => !room.inside.has(id)).forEach(id => inRoom.CLeaveRoom(room, id));
    setTimeout(missing, GONE_AFTER).unref();
  }
  function meetRobot(id) {
    if (!waiting.get(id).session.connected) return;  // the search starts again when the player reconnects
    const side = stopWaiting(id);
    const { id: robot_id, name: robot_name, extra: robot_extra } = robot(Math.floor(Math.random() * ROBOTS));
    const level_id = anyLevel();
    newRoom([side], level_id, robot_id);
    side.session.push('PMatchSuccess', {
      is_robot: true, robot_id, robot_name, robot_extra,
      robot_difficulty: skill(side.ask.win_streak),
      level_id,
      room_address: tools.requests.address,
    });
  }

  // --- the duel itself
  function newRoom(sides, level, robot_id) {
    const people = sides.map(side => side.player.id), ids = robot_id ? [...people, robot_id] : people;
    const states = Object.fromEntries(ids.map(id => [id, id === robot_id ? PLAYER.NORMAL : PLAYER.INIT]));
    const room = {
      ids, sides, states, level, inside: new Set(), missed: [], ready: new Set(), taken: new Map(), lost: new Set(), over: false,
    };
    for (const side of sides) side.duel = scores.stake(state, side.ask);
    for (const id of people) {
      if (rooms.has(id)) inRoom.CLeaveRoom(rooms.get(id), id);  // the player has left the last duel without ending it
      rooms.set(id, room);
      const own = sessions.room.get(id);
      if (own) own.end(), own.room = null;
    }
    if (robot_id) {
      scores.begin(state, sides[0].player, sides[0].duel);
      state.settle();
    }
    return room;
  }
  const present = room => room.ids.filter(id => rooms.get(id) === room);
  // Players who haven't entered the room yet get the message when they do, because one board may be laid out before the
  // other player has entered.
  function tell(room, name, value, to = present(room)) {
    for (const id of to) {
      if (room.inside.has(id)) sessions.room.get(id).push(name, value);
      else room.missed.push({ id, name, value });
    }
  }
  const tellOther = (room, id, name, value) => tell(room, name, value, present(room).filter(one => one !== id));
  function setState(room, id, now) {
    const before = room.states[id];
    if (before === now) return;
    room.states[id] = now;
    tellOther(room, id, 'PPlayerStateChange', { player_id: id, state: now, pre_state: before });
  }
  function finish(room, winner) {
    if (room.over) return;
    room.over = true;
    const to = present(room);  // players who leave now still get the result, unless they are in another duel by then
    const say = (name, value) => tell(room, name, value, to.filter(id => (rooms.get(id) ?? room) === room));
    const over = () => {
      room.winner = winner;
      say('PBattleOver', { winner_id: winner });
    };
    if (room.sides.length < 2) return over();  // the player's device reports the result of a duel against a robot
    // Nobody loses a duel that never began. With this message, the games refund what it has cost.
    if (!winner && room.ready.size < room.ids.length) return say('PRoomDeleted', {});
    const sides = room.sides.filter(({ player }) => room.inside.has(player.id));  // the others never saw this duel
    const before = sides.map(({ player, duel }) => scores.count(state, player, duel, player.id === winner));
    state.settle(over, () => {
      sides.forEach(({ player, duel }, i) => scores.putBack(state, player, duel, before[i]));
      say('PRoomDeleted', {});  // the games refund what the duel has cost
    });
  }
  // Returns true if the player can have cleared the board. Each booster counts as three toys, the most that it can
  // take.
  function hasCleared({ ids, ready, taken, level }, id) {
    const wanted = rows('PVPConfig/layoutpvp').find(row => row.Id === level).TargetItemCnt.reduce((sum, count) => sum + count, 0);
    const { toys = new Set(), boosters = 0 } = taken.get(id) ?? {};
    return ready.size === ids.length && toys.size + 3 * boosters >= wanted;
  }
  // A player who has lost may watch the other one, who still has to clear their own board. If both have lost, nobody
  // wins.
  function lose(room, id) {
    room.lost.add(id);
    if (room.lost.size === room.ids.length) finish(room, 0);
  }

  // If one player gives up, the one who stays wins. But if only the one who gave up had finished loading, the other one
  // has to finish loading first.
  function winByStaying(room, id) {
    const { gone, inside, ready } = room;
    if (gone && gone !== id && inside.has(id) && (ready.has(id) || !ready.has(gone))) finish(room, id);
  }

  const inRoom = {
    CEnterRoom(room, id) {
      const session = sessions.room.get(id);
      sessions.match.get(id).end();
      room.inside.add(id);
      setState(room, id, PLAYER.NORMAL);
      session.push('PEnterRoomSuccess', { player_state: room.states });
      for (const { name, value } of room.missed.filter(missed => missed.id === id)) session.push(name, value);
      winByStaying(room, id);
    },
    CSyncLayoutInfo: (room, id, layout) => tellOther(room, id, 'PSyncLayoutInfo', { ...layout, player_id: id }),
    CNotifyResLoadComplete(room, id) {
      room.ready.add(id);
      winByStaying(room, id);
      if (room.over || room.ready.size < room.ids.length) return;
      tell(room, 'PResLoadComplete', { timestamp: state.now() });
      tell(room, 'PBattleStart', {});
    },
    CUploadFrames(room, id, { frames }) {
      if (!room.taken.has(id)) room.taken.set(id, { toys: new Set(), boosters: 0 });
      const taken = room.taken.get(id);
      for (const { cmd_type: type, params } of frames.flatMap(frame => frame.cmd_list))
        type === PICK ? taken.toys.add(params[0]) : ++taken.boosters;
      tellOther(room, id, 'PFrameDataSync', { frames: frames.map(frame => ({ ...frame, player_id: id })) });
    },
    CNotifyMatchResult(room, id, { result_type }) {
      if (result_type === CLEARED && !hasCleared(room, id)) return;
      setState(room, id, PLAYER.GAME_OVER);
      result_type === CLEARED ? finish(room, id) : lose(room, id);
    },
    // A player who leaves before anybody has lost gives up.
    CLeaveRoom(room, id) {
      setState(room, id, PLAYER.LEAVE);
      if (rooms.get(id) === room) rooms.delete(id);
      if (room.sides.length < 2) return forget(room.sides[0]);
      if (!room.lost.size) room.gone = id;
      // If the other player hasn't entered yet, the duel doesn't count for the one who leaves.
      if (room.inside.size === 1) room.inside.delete(id);
      winByStaying(room, room.ids.find(one => one !== id));
      lose(room, id);
    },
  };
  function forget({ player, duel }) {
    setTimeout(() => {
      if (player.duel === duel) scores.giveUp(state, player);
      state.settle();
    }, TELLS_WITHIN).unref();
  }

  function session(kind, id, names, onMessage) {
    if (!sessions[kind].has(id)) sessions[kind].set(id, new Session(tools, names, onMessage));
    return sessions[kind].get(id);
  }
  return {
    enterMatch(socket) {
      const { player } = socket, { id } = player;
      const names = { entry: 'CMatchProtocolEntry', reconnect: 'CMatchReconnect' };
      const own = session('match', id, names, (name, message) => {
        if (name === 'CStartMatch') startMatch(player, own, message);
        if (name !== 'CCancelMatch') return;
        own.end();
        if (stopWaiting(id)) return;
        const room = rooms.get(id);  // the player was matched at the same moment
        if (!room || room.inside.has(id)) return;
        inRoom.CLeaveRoom(room, id);
        if (room.sides.length > 1) return;
        delete state.players.get(id)?.duel;  // the duel never began
      });
      // Players aren't matched while their connection is down, so the search starts again.
      const onJoin = () => waiting.has(id) && startMatch(player, own, waiting.get(id).ask);
      own.attach(socket, { onJoin, onFresh: () => stopWaiting(id) });
    },
    enterRoom(socket) {
      const { id } = socket.player;
      const names = { entry: 'CRoomProtocolEntry', reconnect: 'CRoomReconnect' };
      const own = session('room', id, names, (name, message) => {
        const room = rooms.get(id);
        if (name === 'CEnterRoom') own.room = room;
        if (name === 'CLeaveRoom') own.room = null;
        if (room && inRoom[name]) inRoom[name](room, id, message);
        else if (name !== 'CLeaveRoom') own.push('PRoomDeleted', {});
      });
      const onJoin = () => {
        clearTimeout(own.leaving);
        const joined = rooms.get(id);
        if (joined && joined.states[id] === PLAYER.OFFLINE) setState(joined, id, PLAYER.NORMAL);
        // The player reconnects too late: the duel has been decided.
        if (!joined && own.room?.winner !== undefined) own.push('PBattleOver', { winner_id: own.room.winner });
        socket.on('disconnect', () => {
          const left = rooms.get(id);
          if (own.socket !== socket || !left || left.over || !left.inside.has(id)) return;
          if (left.lost.has(id)) return;  // a player who only watches may disconnect
          setState(left, id, PLAYER.OFFLINE);
          own.leaving = setTimeout(() => inRoom.CLeaveRoom(left, id), GONE_AFTER).unref();
        });
      };
      own.attach(socket, { onJoin });
    },
  };
}

module.exports = { open };
