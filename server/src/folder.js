'use strict';
// One server for each folder of data: two would overwrite each other's. Who comes second learns where the first is.
const fs = require('fs');
const path = require('path');
const { spawn, spawnSync } = require('child_process');

// These locks belong to the open file and end with who holds it, whatever ended him. Only a program of the system can take
// them: it gets the file as number 3.
const open = file => fs.openSync(file, 'a');
const passing = handle => ({ stdio: ['ignore', 'ignore', 'inherit', handle] });
function lock(handle, ...how) {
  const { error, status } = spawnSync('flock', [...how, '3'], passing(handle));
  if (error) throw error;
  return status === 0;
}

// The address of the server that has this folder, or else a function to be told that of this one.
function enter(folder) {
  fs.mkdirSync(folder, { recursive: true });
  const file = path.join(folder, 'address'), own = open(file), turn = open(path.join(folder, 'start'));
  lock(turn);  // while another server starts it has no address yet
  if (!lock(own, '--nonblock')) return { address: fs.readFileSync(file, 'utf8') };
  fs.ftruncateSync(own);
  return {
    tell(address) {
      try {
        fs.writeSync(own, address);
      } catch (error) {
        console.error('Other games will not find this server:', error.message);
      }
      fs.closeSync(turn);
    },
  };
}

// Each game shares the lock of this file while it plays. Who gets it alone knows that the last one has ended, and keeps it
// until he has ended himself: the next game waits for that.
function afterLastGame(file, end) {
  spawn('flock', ['3'], passing(open(file))).on('exit', code => code === 0 && end());
}

module.exports = { enter, afterLastGame };
