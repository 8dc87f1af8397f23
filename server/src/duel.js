'use strict';
// Finds an opponent, a person or after some seconds a robot, and relays between the two boards of a duel.
const fs = require('fs');
const path = require('path');
const { Session } = require('./session');

const PLAYER = { INIT: 0, NORMAL: 1, OFFLINE: 2, LEAVE: 3, GAME_OVER: 4 };
const RESULT = { FULL: 1, TIME_OUT: 2, CLEAR: 3 };
const GONE_AFTER = 30000;
const settings = () => JSON.parse(fs.readFileSync(path.join(__dirname, '../configs/duel.json'), 'utf8'));
const pick = list => list[Math.floor(Math.random() * list.length)];

function open(tools) {
  const waiting = new Map();  // player id -> { ask, session, timer }
  const rooms = new Map();    // player id -> room
  const sessions = { match: new Map(), room: new Map() };

  // --- looking for somebody
  function stopWaiting(id) {
    const entry = waiting.get(id);
    if (entry) clearTimeout(entry.timer);
    waiting.delete(id);
    return entry;
  }
  function startMatch(id, session, ask) {
    stopWaiting(id);
    const other = [...waiting.keys()].find(key => key !== id && waiting.get(key).ask.activity_id === ask.activity_id);
    if (other) return pair({ id, session, ask }, { id: other, ...stopWaiting(other) });
    const entry = { session, ask };
    const patience = tools.robots ?? settings().robotAfterSeconds;
    if (!ask.no_robot) entry.timer = setTimeout(() => meetRobot(id), patience * 1000);
    waiting.set(id, entry);
  }
  function pair(...sides) {
    const level = pick(settings().levels);
    const room = newRoom(sides.map(side => side.id));
    const players = sides.map(({ id, ask }) =>
      ({ player_id: id, name: ask.name, extra: ask.player_extra, win_count: ask.win_count }));
    for (const { id, session } of sides) {
      rooms.set(id, room);
      session.push('PMatchSuccess', { players, room_address: tools.requests.address, level_id: level });
    }
  }
  function meetRobot(id) {
    const { session } = stopWaiting(id);
    const { levels, robotNames, robotDifficulties } = settings();
    const robot = '9000' + Math.floor(Math.random() * 1000);
    const room = newRoom([id, robot]);
    room.states[robot] = PLAYER.NORMAL;
    rooms.set(id, room);
    session.push('PMatchSuccess', {
      is_robot: true,
      robot_id: robot,
      robot_name: pick(robotNames),
      robot_extra: '{}',
      robot_difficulty: pick(robotDifficulties),
      level_id: pick(levels),
      room_address: tools.requests.address,
    });
  }

  // --- the duel itself
  function newRoom(ids) {
    return { ids, states: Object.fromEntries(ids.map(id => [id, PLAYER.INIT])), ready: new Set(), results: new Map(), over: false };
  }
  function tell(room, name, value, except) {
    for (const id of room.ids) if (id !== except && sessions.room.has(id)) sessions.room.get(id).push(name, value);
  }
  function setState(room, id, state) {
    const before = room.states[id];
    if (before === state) return;
    room.states[id] = state;
    tell(room, 'PPlayerStateChange', { player_id: id, state, pre_state: before }, id);
  }
  function finish(room, winner) {
    if (room.over) return;
    room.over = true;
    tell(room, 'PBattleOver', { winner_id: winner });
  }
  const opponent = (room, id) => room.ids.find(other => other !== id);

  const inRoom = {
    CEnterRoom(room, id) {
      setState(room, id, PLAYER.NORMAL);
      sessions.room.get(id).push('PEnterRoomSuccess', { player_state: room.states });
    },
    CSyncLayoutInfo: (room, id, layout) => tell(room, 'PSyncLayoutInfo', { ...layout, player_id: id }, id),
    CNotifyResLoadComplete(room, id) {
      room.ready.add(id);
      if (room.ready.size < room.ids.length) return;
      tell(room, 'PResLoadComplete', { timestamp: tools.state.now() });
      tell(room, 'PBattleStart', {});
    },
    CUploadFrames: (room, id, { frames }) =>
      tell(room, 'PFrameDataSync', { frames: frames.map(frame => ({ ...frame, player_id: id })) }, id),
    // A cleared board wins, a full one loses; when both run out of time, the one who did more wins.
    CNotifyMatchResult(room, id, { result_type, frame }) {
      room.results.set(id, frame);
      setState(room, id, PLAYER.GAME_OVER);
      const other = opponent(room, id);
      if (result_type === RESULT.CLEAR) return finish(room, id);
      if (result_type === RESULT.FULL) return finish(room, other);
      if (!room.results.has(other)) return;
      const lead = frame - room.results.get(other);
      finish(room, lead ? (lead > 0 ? id : other) : 0);
    },
    CLeaveRoom(room, id) {
      setState(room, id, PLAYER.LEAVE);
      rooms.delete(id);
      finish(room, opponent(room, id));
    },
  };

  function session(kind, id, names, onMessage) {
    if (!sessions[kind].has(id)) sessions[kind].set(id, new Session(tools, names, onMessage));
    return sessions[kind].get(id);
  }
  return {
    enterMatch(socket) {
      const { id } = socket.player;
      const names = { entry: 'CMatchProtocolEntry', reconnect: 'CMatchReconnect' };
      const own = session('match', id, names, (name, message) => {
        if (name === 'CStartMatch') startMatch(id, own, message);
        if (name === 'CCancelMatch') stopWaiting(id);
      });
      own.attach(socket, { onFresh: () => stopWaiting(id) });
    },
    enterRoom(socket) {
      const { id } = socket.player;
      const names = { entry: 'CRoomProtocolEntry', reconnect: 'CRoomReconnect' };
      const own = session('room', id, names, (name, message) => {
        const room = rooms.get(id);
        if (!room) return own.push('PRoomDeleted', {});
        if (inRoom[name]) inRoom[name](room, id, message);
      });
      const onJoin = () => {
        const joined = rooms.get(id);
        if (joined && joined.states[id] === PLAYER.OFFLINE) setState(joined, id, PLAYER.NORMAL);
        socket.on('disconnect', () => {
          const left = rooms.get(id);
          if (own.socket !== socket || !left || left.over) return;
          setState(left, id, PLAYER.OFFLINE);
          setTimeout(() => left.states[id] === PLAYER.OFFLINE && inRoom.CLeaveRoom(left, id), GONE_AFTER).unref();
        });
      };
      own.attach(socket, { onJoin });
    },
  };
}

module.exports = { open };
