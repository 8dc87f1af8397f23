'use strict';
// All that the server remembers, in one file.
const fs = require('fs');
const path = require('path');

// Keys come from players: a bare object knows no "constructor" and no "__proto__".
const bare = (content = {}) => Object.assign(Object.create(null), content);
const isObject = value => value && typeof value === 'object' && !Array.isArray(value);

class State {
  constructor(folder) {
    this.file = folder && path.join(folder, 'state.json');
    this.clockShift = 0;  // for tests
    this.writing = Promise.resolve();
    this.data = bare({ players: bare(), devices: bare(), tokens: bare(), next: bare() });
    if (!this.file) return;
    fs.mkdirSync(folder, { recursive: true });
    try {
      const read = JSON.parse(fs.readFileSync(this.file, 'utf8'), (_, value) => (isObject(value) ? bare(value) : value));
      Object.assign(this.data, read);
    } catch (error) {
      if (error.code === 'ENOENT') return;
      fs.renameSync(this.file, this.file + '.unreadable');
      console.error('The state was unreadable and stands beside a new one:', error.message);
    }
  }

  now() {
    return Date.now() + this.clockShift;
  }
  // Whether a pause still runs. One longer than its rule comes from a clock that ran ahead, and is none.
  pauses(until, longest) {
    const left = until - this.now();
    return left > 0 && left <= longest;
  }
  // 1, 2, 3 ... for each kind of thing.
  number(kind, first = 1) {
    return (this.data.next[kind] = (this.data.next[kind] || first - 1) + 1);
  }
  // For what games remember. It rises with the time, so that none comes again where an older state is put back.
  mark(kind) {
    return (this.data.next[kind] = Math.max((this.data.next[kind] || 0) + 1, this.now()));
  }
  // A part of the state that belongs to one feature.
  part(name, empty = {}) {
    return (this.data[name] ??= bare(empty));
  }

  changed() {
    this.dirty = true;
  }
  // Whatever anybody is told goes out here, once all that it rests on stands on the disk: a crash takes nothing back. If it
  // can't be written he hears that instead, and the next who comes here tries again.
  async settle(tell = () => {}, fail = () => {}) {
    try {
      await this.saved();
    } catch {
      return fail();
    }
    return tell();
  }
  // All who come while a write runs share the next one.
  saved() {
    if (!this.file) return Promise.resolve();
    return this.dirty ? (this.next ??= this.writing.catch(() => {}).then(() => this.write())) : this.writing;
  }
  async write() {
    await new Promise(setImmediate);  // for those that came together
    [this.writing, this.next, this.dirty] = [this.next, undefined, false];
    const draft = this.file + '.new';
    try {
      await fs.promises.writeFile(draft, JSON.stringify(this.data));
      await fs.promises.rename(draft, this.file);
    } catch (error) {
      this.dirty = true;
      await fs.promises.unlink(draft).catch(() => {});  // room for the others on that disk
      console.error('The state could not be saved:', error.message);
      throw error;
    }
  }
}

module.exports = { State, bare };
