'use strict';
// Makes sure that only one server uses a data folder, because two would overwrite each other's state. A second server
// learns the address of the first.
const fs = require('fs');
const path = require('path');
const { spawn, spawnSync } = require('child_process');

// A lock taken by `flock` belongs to the open file. It is released when the process that holds the file ends, even by a
// crash. Node can't take such locks itself, so it runs the program `flock`, which gets the file as descriptor 3.
const open = file => fs.openSync(file, 'a');
const passing = handle => ({ stdio: ['ignore', 'ignore', 'inherit', handle] });
function lock(handle, ...how) {
  const { error, status } = spawnSync('flock', [...how, '3'], passing(handle));
  if (error) throw error;
  return status === 0;
}

// If a server already uses this folder, returns its `address`. Otherwise returns a function `tell`, to be called with
// this server's address.
function enter(folder) {
  fs.mkdirSync(folder, { recursive: true });
  const file = path.join(folder, 'address'), own = open(file), turn = open(path.join(folder, 'start'));
  lock(turn);  // a server that is just starting has no address yet
  if (!lock(own, '--nonblock')) return { address: fs.readFileSync(file, 'utf8') };
  fs.ftruncateSync(own);
  return {
    tell(address) {
      try {
        fs.writeSync(own, address);
      } catch (error) {
        console.error('Other games will not find this server, because its address could not be saved:', error.message);
      }
      fs.closeSync(turn);
    },
  };
}

// Every game holds a shared lock on this file while it runs. An exclusive lock therefore means that the last game has
// ended. This process keeps it until it has ended itself, and the next game waits for that.
function afterLastGame(file, end) {
  spawn('flock', ['3'], passing(open(file))).on('exit', code => code === 0 && end());
}

module.exports = { enter, afterLastGame };
