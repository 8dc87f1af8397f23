'use strict';
// The server's state. Features change plain objects in memory. Before the server answers a request, it writes the
// changed objects to a database, in one transaction.
const fs = require('fs');
const path = require('path');
const Database = require('libsql');
const { recordsOf } = require('./old_state');

// Makes an object without a prototype. Players choose some of the keys, and "constructor" or "__proto__" must not find
// anything.
const bare = (content = {}) => Object.assign(Object.create(null), content);
const isObject = value => value && typeof value === 'object' && !Array.isArray(value);
const parse = text => JSON.parse(text, (_, value) => (isObject(value) ? bare(value) : value));

// The records of one kind, by key. Keys are strings. A record that get(), find() or add() returns may be changed until
// the next `await`, because the next write compares it with the database. Records from peek() and from loops are only
// for reading.
class Records extends Map {
  handedOut = new Set();  // the keys of the records that the next write compares

  get(key) {
    this.handedOut.add(key);
    return super.get(key);
  }
  set(key, record) {
    this.handedOut.add(key);
    return super.set(key, record);
  }
  delete(key) {
    this.handedOut.add(key);
    return super.delete(key);
  }
  peek(key) {
    return super.get(key);
  }
  add(key, record) {
    this.set(key, record);
    return record;
  }
  find(fits) {
    for (const [key, record] of this) if (fits(record)) return this.get(key);
    return undefined;
  }
}

class State {
  // With `checked`, each write compares all records with the database, and fails if one has changed that was only for
  // reading.
  constructor(folder, checked) {
    this.folder = folder;
    this.checked = checked;
    this.clockShift = 0;  // for tests
    this.saves = new Map();  // cloud saves for the next write, by player; undefined deletes the save
    if (folder) fs.mkdirSync(folder, { recursive: true });
    const file = folder ? path.join(folder, 'state.db') : ':memory:';
    try {
      this.open(file);
    } catch (error) {
      if (!(error instanceof SyntaxError) && !/^SQLITE_(CORRUPT|NOTADB)/.test(error.code)) throw error;
      for (const end of ['', '-wal', '-shm'])
        if (fs.existsSync(file + end)) fs.renameSync(file + end, file + '.unreadable' + end);
      console.error('The saved state was unreadable, so the server starts with a new one. The old one is kept in',
                    file + '.unreadable:', error.message);
      this.open(file);
    }
    if (folder) this.takeOver(path.join(folder, 'state.json'));
  }
  open(file) {
    const db = this.db = new Database(file);
    const { quick_check: found } = db.prepare('pragma quick_check(1)').get();
    if (found !== 'ok') throw Object.assign(new Error(found), { code: 'SQLITE_CORRUPT' });
    db.exec(`pragma journal_mode = wal; pragma synchronous = full;
      create table if not exists records (part text, key text, value text, unique (part, key))`);
    this.put = db.prepare(`insert into records values (?, ?, ?)
      on conflict do update set value = excluded.value where value <> excluded.value`);
    this.remove = db.prepare('delete from records where part = ? and key = ?');
    this.parts = new Map();
    // Every query must read strings as bytes, because libsql cuts them off at a zero character, and ends the process if
    // one isn't valid UTF-8.
    const all = db.prepare(`select cast(part as blob), cast(key as blob), cast(value as blob) from records
      where part <> 'saves' order by rowid`).raw();
    for (const row of all.iterate()) {
      const [part, key, value] = row.map(bytes => Buffer.from(bytes).toString());
      this.part(part).set(key, parse(value));
    }
    for (const part of this.parts.values()) part.handedOut.clear();
    this.players = this.part('players');
    this.devices = this.part('devices');
    this.tokens = this.part('tokens');
    this.next = this.part('next');
  }
  // Imports the file in which earlier versions of the server kept everything, if there are no players yet.
  takeOver(file) {
    if (this.players.size || !fs.existsSync(file)) return;
    let records;
    try {
      records = recordsOf(parse(fs.readFileSync(file, 'utf8')));
    } catch (error) {
      fs.renameSync(file, file + '.unreadable');
      return console.error('The state of an earlier version was unreadable, so the server starts without it. It is kept',
                           `in ${file}.unreadable:`, error.message);
    }
    for (const [part, key, record] of records) (part === 'saves' ? this.saves : this.part(part)).set(key, record);
    this.write();
    fs.renameSync(file, file + '.old');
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
  // Returns the next number for one kind of thing. The numbers begin with `first`.
  number(kind, first = 1) {
    return this.next.add(kind, (this.next.get(kind) || first - 1) + 1);
  }
  // Returns a number for something that games remember. It grows with the time, so that no number is used again after
  // an older state was restored.
  uniqueId(kind) {
    return this.next.add(kind, Math.max((this.next.get(kind) || 0) + 1, this.now()));
  }
  // Returns the records of one kind. A feature may have several kinds.
  part(name) {
    if (!this.parts.has(name)) this.parts.set(name, new Records());
    return this.parts.get(name);
  }
  // Returns a player's cloud save. Cloud saves are large and seldom read, so they aren't kept in memory.
  readSave(id) {
    const written = this.db.prepare("select cast(value as blob) text from records where part = 'saves' and key = ?");
    return this.saves.get(id) ?? JSON.parse(Buffer.from(written.get(id).text));
  }

  // Calls `tell` once the state has been saved. All answers to requests go through here, so that a crash can't take
  // back what a player was told. If the state can't be saved, calls `fail` instead, and the next call tries again.
  async settle(tell = () => {}, fail = () => {}) {
    try {
      await (this.saved ??= this.save());  // calls of the same moment share a write
    } catch {
      return fail();
    }
    return tell();
  }
  async save() {
    await new Promise(setImmediate);
    this.saved = undefined;
    this.write();
  }
  write() {
    const { db, put, remove, parts, saves } = this;
    const copy = (part, key, record) =>
      (record === undefined ? remove.run(part, key) : put.run(part, key, JSON.stringify(record))).changes;
    try {
      db.exec('begin');
      for (const [player, save] of saves) copy('saves', player, save);
      for (const [name, part] of parts) {
        for (const key of part.handedOut) copy(name, key, part.peek(key));
        if (!this.checked) continue;
        for (const [key, record] of part)
          if (copy(name, key, record)) throw new Error(`${name} ${key} was only for reading, but has changed`);
      }
      db.exec('commit');
    } catch (error) {
      if (db.inTransaction) db.exec('rollback');
      console.error('The state could not be saved:', error.message);
      throw error;
    }
    for (const part of parts.values()) part.handedOut.clear();
    saves.clear();
  }
  // Moves the latest writes from SQLite's log into the database file.
  checkpoint() {
    this.db.exec('pragma wal_checkpoint(truncate)');
  }
}

module.exports = { State, bare };
