'use strict';
// Reads the game's own tables, from which the server picks duel levels and the looks of robots.
const fs = require('fs');
const path = require('path');

const folder = path.join(__dirname, '../../content/Configs');
const read = new Map();

function rows(table) {
  if (!read.has(table)) read.set(table, JSON.parse(fs.readFileSync(path.join(folder, table + '.json'), 'utf8')));
  return read.get(table);
}

module.exports = { rows };
