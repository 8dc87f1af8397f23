'use strict';
// The protocol: message types with their routes, and how messages are packed into bodies.
const fs = require('fs');
const path = require('path');
const zlib = require('zlib');
const protobuf = require('protobufjs');

const WORTH_PACKING = 1024;
const LARGEST_BODY = 8 << 20;  // uncompressed: twice the longest save

class Wire {
  constructor(sources, secret) {
    this.key = Buffer.from(secret);
    const root = new protobuf.Root();
    root.resolvePath = (_, file) =>
      file.startsWith('google/') ? require.resolve('protobufjs/' + file) : path.join(sources, file);
    const schemas = fs.readdirSync(path.join(sources, 'net/protocol')).filter(file => file.endsWith('.proto'));
    root.loadSync(schemas.map(file => 'net/protocol/' + file), { keepCase: true });
    this.package = root.lookup('wire');
    this.root = root;
    this.routes = new Map();
    for (const type of this.package.nestedArray) {
      const route = (type.parsedOptions || []).map(option => option['(route)']).find(Boolean);
      if (!route) continue;
      type.route = route;
      this.routes.set(route.method + ' ' + route.uri, type);
    }
  }

  // Several requests share a path: /api/profile is read with GET, created with POST and changed with PUT.
  find(method, uri) {
    return this.routes.get(method + ' ' + uri);
  }
  type(name) {
    const found = this.package.get(name);
    return found instanceof protobuf.Type ? found : undefined;
  }

  // Statistics events are bytes within other messages. These two functions find their type by name, and read them with
  // the names of enumeration values.
  event(name) {
    return { BiEventCommon: 'wire.BiEventCommon', BiEventBrimwell: 'brimwell_bi.BiEventBrimwell' }[name];
  }
  read(type, bytes) {
    const known = this.root.lookupType(type);
    return known.toObject(known.decode(bytes), { longs: String, enums: String, defaults: true });
  }

  cipher(data) {
    const key = this.key, s = Uint8Array.from({ length: 256 }, (_, i) => i), out = Buffer.alloc(data.length);
    for (let i = 0, j = 0; i < 256; i++) {
      j = (j + s[i] + key[i % key.length]) & 255;
      [s[i], s[j]] = [s[j], s[i]];
    }
    for (let n = 0, i = 0, j = 0; n < data.length; n++) {
      i = (i + 1) & 255;
      j = (j + s[i]) & 255;
      [s[i], s[j]] = [s[j], s[i]];
      out[n] = data[n] ^ s[(s[i] + s[j]) & 255];
    }
    return out;
  }

  open(type, body, packed) {
    if (!Buffer.isBuffer(body)) throw new TypeError('the body must be bytes');  // else {"length":2000000000} takes minutes
    let data = this.cipher(body);
    if (packed && data.length) data = zlib.gunzipSync(data, { maxOutputLength: LARGEST_BODY });
    return this.decode(type, data);
  }
  seal(type, value, mayPack) {
    let data = this.encode(type, value);
    const packed = Boolean(mayPack) && data.length > WORTH_PACKING;
    if (packed) data = zlib.gzipSync(data);
    return { body: this.cipher(data), packed };
  }

  // 64-bit numbers become strings, because JavaScript numbers would lose their last digits.
  decode(type, data) {
    return type.toObject(type.decode(data), { longs: String, defaults: true });
  }
  encode(type, value = {}) {
    return Buffer.from(type.encode(type.fromObject(clean(type, value))).finish());
  }
}

// The library silently ignores misspelt fields, so they throw here. Half a surrogate pair is replaced, because the game
// would refuse the whole message.
function clean(type, value) {
  const out = {};
  for (const [name, given] of Object.entries(value)) {
    const field = type.fields[name];
    if (!field) throw new Error(`${type.name} has no field ${name}`);
    if (given === undefined || given === null) continue;
    field.resolve();
    const one = part => {
      if (typeof part === 'string') return part.replace(/\p{Surrogate}/gu, '\ufffd');
      return field.resolvedType instanceof protobuf.Type ? clean(field.resolvedType, part) : part;
    };
    if (field.repeated) out[name] = given.map(one);
    else if (field.map) out[name] = Object.fromEntries(Object.entries(given).map(([key, part]) => [key, one(part)]));
    else out[name] = one(given);
  }
  return out;
}

module.exports = { Wire };
