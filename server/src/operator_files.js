'use strict';
// Files that the operator of the game may change while people play.
const fs = require('fs');
const path = require('path');
const configs = path.join(__dirname, '../configs');

// Returns what `make` makes of such a file. If it throws, logs why and returns the last good result, if there is one,
// so that players don't notice the mistake.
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

// Returns the last valid text of configs/<name>.json, or undefined if there is no such file or it was never valid.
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
