'use strict';
// The game server for one machine: accounts, cloud saves, payments, events, teams and duels. It listens to this machine
// only, keeps its state in one file, and says "ready ADDRESS" once it can be reached. If another one has that file already, it
// says so of that one and ends.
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
    data: { type: 'string' },      // the folder of the state; none: it is forgotten at the end
    games: { type: 'string' },     // a file that all games lock together: ends with the last of them
    port: { type: 'string', default: '0' },
    secret: { type: 'string' },    // or the variable GAME_SERVER_SECRET, or the game's own settings
    files: { type: 'string' },     // a folder to hand out under /files/, with byte ranges
    control: { type: 'boolean' },  // opens /control/ to tests, and answers what only developers ask
    ping: { type: 'string', default: '8000' },
    silence: { type: 'string', default: '7000' },
    robots: { type: 'string' },    // seconds until a robot takes up a duel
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
  console.error('The secret that the game shares with its server is missing: --secret or GAME_SERVER_SECRET.');
  process.exit(1);
}

const place = options.data && enter(options.data);
if (place?.address) {
  console.log(`ready ${place.address}`);
  process.exit();
}
const wire = new Wire(path.join(__dirname, '../src'), secret);
const state = new State(options.data);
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
  // Headers carry bytes; a line break would end them.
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
const end = () => state.settle(() => process.exit(0), () => process.exit(1));
for (const signal of ['SIGTERM', 'SIGINT']) process.on(signal, end);
if (options.games) afterLastGame(options.games, end);
