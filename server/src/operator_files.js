'use strict';
// Files that whoever runs the game changes while people play.
const fs = require('fs');
const path = require('path');
const configs = path.join(__dirname, '../configs');

// What "make" makes of such a file, as it last was without a fault: players notice nothing of a slip, and the log tells it.
const known = new Map();
function lastGood(file, make) {
  const last = known.get(file);
  try {
    known.set(file, { made: make() });
  } catch ({ message }) {
    if (message !== last?.fault) console.error(`${file} can't be used: ${message}`);
    known.set(file, { made: last?.made, fault: message });
  }
  return known.get(file).made;
}

// The text of configs/<name>.json, or nothing of that name.
function config(name) {
  const file = path.join(configs, name + '.json');
  if (!/^\w+$/.test(name) || !fs.existsSync(file)) return undefined;
  return lastGood(file, () => {
    const text = fs.readFileSync(file, 'utf8');
    JSON.parse(text);
    return text;
  });
}

module.exports = { lastGood, config };
