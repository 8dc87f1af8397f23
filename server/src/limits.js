'use strict';
// What others read, and what decides who is first, comes from players' devices: here it is cut to what a game sends.
const { Refusal, ERROR } = require('./refusal');

const LONGEST_NAME = 32, LONGEST_LOOK = 1000, LONGEST_KEY = 100;
const HIGHEST = 1e7;  // of scores, levels and counts

const name = text => [...text].slice(0, LONGEST_NAME).join('');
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

module.exports = { name, look, count, key, score, few };
