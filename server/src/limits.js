'use strict';
// Names, texts and scores come from players' devices, and other players see them. These functions cut them down to what
// a real game would send, or refuse them.
const { Refusal, ERROR } = require('./refusal');

const LONGEST_NAME = 32, LONGEST_LOOK = 1000, LONGEST_KEY = 100, LONGEST_TEXT = 1000;
const HIGHEST = 1e7;  // of scores, levels and counts

// Replaces line breaks, direction marks and other invisible characters by spaces, but keeps those that change the
// character before them, as in emoji. Refuses a text of nothing but invisible characters, because an empty one would
// mean "unchanged".
const SIGNS = /([^\s\p{Cc}\p{DI}][\p{Join_Control}\p{Variation_Selector}\u{e0020}-\u{e007f}]*)|[\p{Cc}\p{Zl}\p{Zp}\p{DI}]/gu;
const TOWERS = /(\p{M}{6})\p{M}+/gu;  // stacked accents, which would cover other texts; Burmese letters may have five
function text(given, code = ERROR.TEAM_PARAM_INVALID) {
  const brief = given.slice(0, LONGEST_TEXT), clean = brief.replace(SIGNS, (_, seen) => seen ?? ' ').replace(TOWERS, '$1');
  if (clean !== brief && !clean.trim()) throw new Refusal(code, 'no visible characters');
  return clean;
}
const name = given => [...text(given)].slice(0, LONGEST_NAME).join('');
const look = text => (text.length > LONGEST_LOOK ? '' : text);
const count = (number, most = HIGHEST) => Math.min(Math.max(Math.trunc(number) || 0, 0), most);
function key(text) {
  if (text.length > LONGEST_KEY) throw new Refusal(ERROR.PARAMETER, 'key too long');
  return text;
}
function score(text) {
  const number = Number(text);
  if (!(number >= 0 && number <= HIGHEST)) throw new Refusal(ERROR.PARAMETER, 'invalid score');
  return number;
}
function few(list, most) {
  if (list.length > most) throw new Refusal(ERROR.PARAMETER, 'too many at once');
  return list;
}

module.exports = { text, name, look, count, key, score, few };
