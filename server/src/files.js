'use strict';
// Serves files, with byte ranges so that an interrupted download can continue.
const fs = require('fs');
const path = require('path');
const { pipeline } = require('stream');

const KINDS = {
  '.png': 'image/png', '.mp4': 'video/mp4', '.html': 'text/html; charset=utf-8', '.css': 'text/css',
};

function serveFile(folder, url, request, response) {
  const end = status => {
    response.statusCode = status;
    response.end();
  };
  let name;
  try {
    name = decodeURIComponent(url.pathname.replace(/^\/\w+\//, ''));
  } catch {
    return end(400);
  }
  // Each run of an event is an activity of its own, and games ask for its files under its id. The files are the same
  // for all runs, so the id is left out.
  name = name.replace(/^android\/activities\/[^/]+\//, 'android/activities/');
  const file = path.join(folder, name);
  if (!file.startsWith(path.join(folder, '/')) || name.includes('\0')) return end(404);
  let info;
  try {
    info = fs.statSync(file);
  } catch {
    return end(404);
  }
  if (!info.isFile()) return end(404);
  const kind = KINDS[path.extname(name)];
  if (kind) response.setHeader('Content-Type', kind);
  if (request.method !== 'GET' && request.method !== 'HEAD') return end(405);

  let first = 0, last = info.size - 1;
  const range = /^bytes=(\d*)-(\d*)$/.exec(request.headers.range || '');
  if (range && (range[1] || range[2])) {
    if (range[1]) [first, last] = [Number(range[1]), range[2] ? Math.min(Number(range[2]), last) : last];
    else first = Math.max(0, info.size - Number(range[2]));
    if (first > last) {
      response.setHeader('Content-Range', `bytes */${info.size}`);
      return end(416);
    }
    response.statusCode = 206;
    response.setHeader('Content-Range', `bytes ${first}-${last}/${info.size}`);
  }
  response.setHeader('Accept-Ranges', 'bytes');
  response.setHeader('Content-Length', info.size ? last - first + 1 : 0);
  response.setHeader('Last-Modified', info.mtime.toUTCString());
  if (request.method === 'HEAD' || !info.size) return response.end();
  // Also closes the file if the game aborts the download.
  pipeline(fs.createReadStream(file, { start: first, end: last }), response, () => {});
}

module.exports = { serveFile };
