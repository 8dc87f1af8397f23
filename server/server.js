'use strict';
// The game server for one machine: accounts, cloud saves, payments, events, teams and duels. It accepts connections
// from this machine only, keeps its state in a database, and prints "ready ADDRESS" once it can be reached. If another
// server already uses the same data folder, it prints that server's address instead and exits.
const http = require('http');
const path = require('path');
const fs = require('fs');
const { parseArgs } = require('util');
const { enter, afterLastGame } = require('./src/folder');
const { State } = require('./src/state');
const { Wire } = require('./src/wire');
const { Requests } = require('./src/requests');
const { openLines } = require('./src/lines');
const { serveFile } = require('./src/files');
const control = require('./src/control');

const LARGEST_REQUEST = 32 << 20;

const { values: options } = parseArgs({
  options: {
    data: { type: 'string' },      // the folder of the state; without it, the state is lost at the end
    games: { type: 'string' },     // a file that all running games lock: the server ends with the last of them
    port: { type: 'string', default: '0' },
    secret: { type: 'string' },    // else the variable GAME_SERVER_SECRET, else the one in the game's own settings
    files: { type: 'string' },     // a folder to serve under /files/, with byte ranges
    control: { type: 'boolean' },  // opens /control/, see control.js, and answers requests that only developers send
    check: { type: 'boolean' },    // for tests: every write compares all records, which is slow with many players
    ping: { type: 'string', default: '8000' },
    silence: { type: 'string', default: '7000' },
    robots: { type: 'string' },    // seconds until a player who waits for a duel gets a robot
  },
});

function findSecret() {
  const given = options.secret || process.env.GAME_SERVER_SECRET;
  if (given) return given;
  try {
    const settings = path.join(__dirname, '../content/Settings/ConfigurationController.json');
    return JSON.parse(fs.readFileSync(settings, 'utf8')).API_Server_Secret_Beta;
  } catch {
    return undefined;
  }
}
const secret = findSecret();
if (!secret) {
  console.error('No secret found. Set the one that the game uses with --secret or GAME_SERVER_SECRET.');
  process.exit(1);
}

const place = options.data && enter(options.data);
if (place?.address) {
  console.log(`ready ${place.address}`);
  process.exit();
}
const wire = new Wire(path.join(__dirname, '../src'), secret);
const state = new State(options.data, options.check);
const requests = new Requests(wire, state, options.files);
if (!options.control) delete requests.handlers.CTeamDebug;

const server = http.createServer((request, response) => {
  if (!request.url.startsWith('/')) return request.destroy();
  const url = new URL('http://server' + request.url);
  if (options.files && url.pathname.startsWith('/files/')) return serveFile(options.files, url, request, response);
  const open = /^\/(promotion|pages)\//.exec(url.pathname);
  if (open) return serveFile(path.join(__dirname, open[1]), url, request, response);
  const chunks = [];
  let size = 0;
  request.on('data', chunk => {
    if ((size += chunk.length) > LARGEST_REQUEST) request.destroy();
    chunks.push(chunk);
  });
  request.on('end', () => {
    if (options.control && url.pathname.startsWith('/control/')) return control.run(url, { requests, state, lines, response });
    answer(url.pathname, request, Buffer.concat(chunks), response);
  });
});

async function answer(pathname, request, body, response) {
  const headers = request.headers;
  const type = wire.find(headers['x-method'], pathname);
  if (!type || request.method !== 'POST') {
    response.statusCode = 404;
    return response.end();
  }
  const token = headers['x-token'];
  const result = await requests.answer(type, body, 'x-gzip' in headers, token, 'x-accept-gzip' in headers);
  response.setHeader('x-errno', result.code);
  // Headers are sent as bytes, hence the UTF-8 in Latin-1 characters. A line break would end the header.
  response.setHeader('x-errmsg', Buffer.from(result.text.replace(/[^\x20-\x7e\x80-\uffff]/g, ' ')).toString('latin1'));
  response.setHeader('x-server-time', String(state.now()));
  if (result.packed) response.setHeader('x-gzip', '1');
  response.end(result.body);
}

const lines = openLines(server, {
  wire, state, requests, ping: +options.ping, silence: +options.silence, robots: options.robots && +options.robots,
});

server.listen(+options.port, '127.0.0.1', () => {
  requests.address = `http://127.0.0.1:${server.address().port}`;
  if (place) place.tell(requests.address);
  console.log(`ready ${requests.address}`);
});
process.stderr.on('error', () => {});  // stderr may be a file on a full disk, which must not end the server
const end = () => state.settle(() => {
  state.checkpoint();
  process.exit(0);
}, () => process.exit(1));
for (const signal of ['SIGTERM', 'SIGINT']) process.on(signal, end);
if (options.games) afterLastGame(options.games, end);
