'use strict';
// The robots that live on this server, so that one player on one machine has teams, rivals and somebody who helps.
const { season } = require('./seasons');
const { rows } = require('./tables');
const NAMES = ['Amber', 'Bruno', 'Clara', 'Dario', 'Elena', 'Felix', 'Greta', 'Hugo', 'Iris', 'Jonas', 'Kira', 'Leo', 'Mira',
  'Nils', 'Olga', 'Pablo', 'Quinn', 'Rosa', 'Sami', 'Tilda', 'Umar', 'Vera', 'Willy', 'Xenia', 'Yann', 'Zoe'];
const TEAM_NAMES = ['Cozy Corner', 'Night Owls', 'Puzzle Pals', 'Golden Keys', 'Tea and Tiles', 'Lucky Paws', 'Blue Lantern',
  'Happy Hinges', 'Sunny Side', 'Paper Cranes', 'Old Town', 'Second Breakfast'];
const FIRST_ROBOT = 900000;

// The portrait and frame of a robot, in the game's words.
function look(number) {
  const id = table => {
    const free = rows(table).filter(row => row.RobotCanUse);
    return free[(number * 7) % free.length].Item_id;
  };
  return JSON.stringify({ avatar: id('Game/avatar'), avatarFrame: id('Game/avatarframe'), badge: 0, nameEffectEndTime: 0 });
}
// The same robot is the same person everywhere.
const robot = number => ({
  id: String(FIRST_ROBOT + number),
  name: NAMES[number % NAMES.length] + (number >= NAMES.length ? Math.floor(number / NAMES.length) + 1 : ''),
  level: 12 + ((number * 37) % 90),
  extra: look(number),
  robot: true,
});

// What others see of a player.
function person(player) {
  return { name: '', level: 1, extra: '', country: 'US', ...player.person, id: player.id };
}
function update(state, player, news) {
  player.person = { ...player.person, ...Object.fromEntries(Object.entries(news).filter(([, value]) => value)) };
  if (news.level) player.levels = { ...player.levels, [season(state.now()).key]: news.level };
  state.changed();
  return person(player);
}

module.exports = { robot, person, update, TEAM_NAMES };
