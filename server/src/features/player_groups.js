'use strict';
// Tells the game the player's group for each module of the configuration hub, and that group's tables. They are read
// from the game's built-in copies, so that a change there takes effect without a build.
const fs = require('fs');
const path = require('path');
const limits = require('../limits');
const { lastGood } = require('../operator_files');

const folder = path.join(__dirname, '../../../content/Configs/UserGroup');
const VERSION = 1000;  // each module has a lowest version that it accepts; this is above all of them
const AT_ONCE = 100;

const FITS = {
  '==': (known, value) => known === value,
  '!=': (known, value) => known !== value,
  '<': (known, value) => known < value,
  '<=': (known, value) => known <= value,
  '>': (known, value) => known > value,
  '>=': (known, value) => known >= value,
};
// Returns true if a rule without a condition, or with one that holds for what the game has told about the player. At
// the very first start, the game hasn't told anything yet.
function isFor(player, { DataKey, Operator, DataType, DataValue }) {
  if (!DataKey) return true;
  const known = player.personas?.[DataKey], as = DataType === 'number' ? Number : String;
  return known !== undefined && FITS[Operator](as(known), as(DataValue));
}

function read(key) {
  const [, name] = /^config_(\w+)$/.exec(key) ?? [];
  const file = path.join(folder, name + '.json');
  if (!name || !fs.existsSync(file)) return undefined;
  return lastGood(file, () => {
    const module = JSON.parse(fs.readFileSync(file, 'utf8'));
    for (const [table, rows] of Object.entries({ rules: undefined, ...module }))
      if (!Array.isArray(rows) || !rows.every(Boolean)) throw new Error(`its table ${table} is not a list of rows`);
    const odd = module.rules.find(rule => rule.DataKey && !Object.hasOwn(FITS, rule.Operator));
    if (odd) throw new Error(`its rules have the unknown operator ${odd.Operator}`);
    return module;
  });
}

module.exports = {
  CGetSegmentationConfig({ ask, player }) {
    const answer = { config_data: {}, group_id_data: {}, version_code: {} };
    for (const key of limits.few(ask.config_key, AT_ONCE)) {
      const { rules, ...tables } = read(key) ?? { rules: [] };
      const group = ask.config_group_id[key] ?? rules.find(rule => isFor(player, rule))?.GroupId;
      if (!rules.some(rule => rule.GroupId === group)) continue;  // unknown group or module: the game keeps its tables
      for (const [name, rows] of Object.entries(tables)) tables[name] = rows.filter(row => (row.UserGroup ?? group) === group);
      answer.group_id_data[key] = group;
      answer.version_code[key] = { android_version: VERSION, ios_version: VERSION, amazon_version: VERSION };
      if (!ask.only_group_config) answer.config_data[key] = JSON.stringify(tables);
    }
    return answer;
  },
};
