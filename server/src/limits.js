'use strict';
// What others read, and what decides who is first, comes from players' devices: here it is cut to what a game sends.
const { Refusal, ERROR } = require('./refusal');

const LONGEST_NAME = 32, LONGEST_LOOK = 1000, LONGEST_KEY = 100, LONGEST_TEXT = 1000;
const HIGHEST = 1e7;  // of scores, levels and counts

// Line breaks, directions and whatever else nobody sees become spaces; signs that shape the one before them stay, as in emoji.
// A text of nothing else is refused: an empty one would mean that it stays as it was.
const SIGNS = /([^\s\p{Cc}\p{DI}][\p{Join_Control}\p{Variation_Selector}\u{e0020}-\u{e007f}]*)|[\p{Cc}\p{Zl}\p{Zp}\p{DI}]/gu;
const TOWERS = /(\p{M}{6})\p{M}+/gu;  // of accents, which would cover what others say; some letters of Burmese have five marks
function text(given, code = ERROR.TEAM_PARAM_INVALID) {
  const brief = given.slice(0, LONGEST_TEXT), clean = brief.replace(SIGNS, (_, seen) => seen ?? ' ').replace(TOWERS, '$1');
  if (clean !== brief && !clean.trim()) throw new Refusal(code, 'nothing to be seen');
  return clean;
}
const name = given => [...text(given)].slice(0, LONGEST_NAME).join('');
const look = text => (text.length > LONGEST_LOOK ? '' : text);
const count = (number, most = HIGHEST) => Math.min(Math.max(Math.trunc(number) || 0, 0), most);
function key(text) {
  if (text.length > LONGEST_KEY) throw new Refusal(ERROR.PARAMETER, 'no such thing');
  return text;
}
function score(text) {
  const number = Number(text);
  if (!(number >= 0 && number <= HIGHEST)) throw new Refusal(ERROR.PARAMETER, 'no score');
  return number;
}
function few(list, most) {
  if (list.length > most) throw new Refusal(ERROR.PARAMETER, 'too many at once');
  return list;
}

module.exports = { text, name, look, count, key, score, few };
