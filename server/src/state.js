'use strict';
// Everything that the server remembers, in one file.
const fs = require('fs');
const path = require('path');

// Makes an object without a prototype. Players choose some of the keys, and "constructor" or "__proto__" must not find
// anything.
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
      console.error('The saved state was unreadable, so the server starts with a new one. The old one is kept in',
                    this.file + '.unreadable:', error.message);
    }
  }

  now() {
    return Date.now() + this.clockShift;
  }
  // Returns true if a pause still lasts. One that is longer than allowed doesn't count: it was set while the clock ran
  // ahead.
  pauses(until, longest) {
    const left = until - this.now();
    return left > 0 && left <= longest;
  }
  // 1, 2, 3 ... for each kind of thing.
  number(kind, first = 1) {
    return (this.data.next[kind] = (this.data.next[kind] || first - 1) + 1);
  }
  // Returns a number for something that games remember. It grows with the time, so that no number is used again after
  // an older state was restored.
  uniqueId(kind) {
    return (this.data.next[kind] = Math.max((this.data.next[kind] || 0) + 1, this.now()));
  }
  // A part of the state that belongs to one feature.
  part(name, empty = {}) {
    return (this.data[name] ??= bare(empty));
  }

  changed() {
    this.dirty = true;
  }
  // Calls `tell` once the state has been saved. All answers to requests go through here, so that a crash can't take
  // back what a player was told. If the state can't be saved, calls `fail` instead, and the next call tries again.
  async settle(tell = () => {}, fail = () => {}) {
    try {
      await this.saved();
    } catch {
      return fail();
    }
    return tell();
  }
  // Changes that are made during a write are saved together by the next one.
  saved() {
    if (!this.file) return Promise.resolve();
    return this.dirty ? (this.next ??= this.writing.catch(() => {}).then(() => this.write())) : this.writing;
  }
  async write() {
    await new Promise(setImmediate);  // so that changes of the same moment share a write
    [this.writing, this.next, this.dirty] = [this.next, undefined, false];
    const draft = this.file + '.new';
    try {
      await fs.promises.writeFile(draft, JSON.stringify(this.data));
      await fs.promises.rename(draft, this.file);
    } catch (error) {
      this.dirty = true;
      await fs.promises.unlink(draft).catch(() => {});  // leaves the space to others on that disk
      console.error('The state could not be saved:', error.message);
      throw error;
    }
  }
}

module.exports = { State, bare };
