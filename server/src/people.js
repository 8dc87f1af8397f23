'use strict';
// What players see of others. Most of these are robots, so that a single player on one machine has teams, rivals and
// helpers.
const { season } = require('./seasons');
const { rows } = require('./tables');
const limits = require('./limits');

const NAMES = ['Amber', 'Bruno', 'Clara', 'Dario', 'Elena', 'Felix', 'Greta', 'Hugo', 'Iris', 'Jonas', 'Kira', 'Leo', 'Mira',
  'Nils', 'Olga', 'Pablo', 'Quinn', 'Rosa', 'Sami', 'Tilda', 'Umar', 'Vera', 'Willy', 'Xenia', 'Yann', 'Zoe', 'Aiko', 'Mateo',
  'Priya', 'Tomek', 'Anh'];
const NICKNAMES = ['Pepper', 'Fox', 'Biscuit', 'Moon', 'Mango', 'Owl', 'Tulip', 'Bear', 'Jazz', 'Panda', 'Cookie', 'Star',
  'Otter', 'Lemon', 'Robin', 'Waffle', 'Comet'];
const TEAMS = {
  'Cozy Corner': 'Blankets, tea and one more level.', 'Night Owls': 'We play when others sleep.',
  'Puzzle Pals': 'Ask for lives, get lives!', 'Golden Keys': 'Every day a few levels, all of us.',
  'Tea and Tiles': 'No hurry here.', 'Lucky Paws': 'For friends of cats, dogs and hamsters.',
  'Blue Lantern': 'A light for every hard level.', 'Happy Hinges': 'Helpful since our first screw.',
  'Sunny Side': 'Good mood, good moves.', 'Paper Cranes': 'Quiet team, quick help.',
  'Old Town': 'We decorate every corner.', 'Second Breakfast': 'Always hungry for the next chest.',
};
const FIRST_ROBOT = 900000;

// Returns a robot's portrait and frame, in the format of the game.
function look(number) {
  const id = table => {
    const free = rows(table).filter(row => row.RobotCanUse);
    return free[(number * 7) % free.length].Item_id;
  };
  return JSON.stringify({ avatar: id('Game/avatar'), avatarFrame: id('Game/avatarframe'), badge: 0, nameEffectEndTime: 0 });
}
// Returns a name such as people choose. The first robots have plain first names, the others names of different styles.
function nameOf(number) {
  const name = NAMES[number % NAMES.length], round = Math.floor(number / NAMES.length);
  if (!round) return name;
  const nickname = NICKNAMES[(number * 5 + round) % NICKNAMES.length], year = String(60 + ((number * 7) % 50)).slice(-2);
  const ways = [name + year, `${name} ${nickname}`, `${nickname}${year}`, `${name.toLowerCase()}_${nickname.toLowerCase()}`,
    `${nickname} ${name}`, nickname + name, `${name}.${year}`];
  return ways[(number + round) % ways.length];
}
// Returns a robot. Its name, level and look depend only on its number.
const robot = number => ({
  id: String(FIRST_ROBOT + number),
  name: nameOf(number),
  level: 12 + ((number * 37) % 90),
  extra: look(number),
  robot: true,
});

// Returns the robots of a leaderboard, the first place first. Which ones are at the top depends on the board.
const CROWD = 120;
function crowd(board, count) {
  const first = [...board].reduce((sum, letter) => (sum * 31 + letter.charCodeAt(0)) % CROWD, 0);
  return Array.from({ length: count }, (_, i) => robot((first + i * 43) % CROWD));
}

// Renames a robot that was saved by an earlier version of the server, which may have named it differently.
function callAnew(known) {
  if (known.robot) known.name = nameOf(known.id - FIRST_ROBOT);
}

// What others see of a player.
function person(player) {
  return { name: '', level: 1, extra: '', country: 'US', ...player.person, id: player.id };
}
function update(state, player, news) {
  const told = {
    name: limits.name(news.name ?? ''), extra: limits.look(news.extra ?? ''), country: limits.name(news.country ?? ''),
    level: limits.count(news.level),
  };
  player.person = { ...player.person, ...Object.fromEntries(Object.entries(told).filter(([, value]) => value)) };
  if (told.level) player.levels = { ...player.levels, [season(state.now()).key]: told.level };
  return person(player);
}

module.exports = { robot, crowd, callAnew, person, update, TEAMS };
