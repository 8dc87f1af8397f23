'use strict';
// The game's own tables, where the server has to name what they hold.
const fs = require('fs');
const path = require('path');

const folder = path.join(__dirname, '../../content/Configs');
const read = new Map();

function rows(table) {
  if (!read.has(table)) read.set(table, JSON.parse(fs.readFileSync(path.join(folder, table + '.json'), 'utf8')));
  return read.get(table);
}

module.exports = { rows };
