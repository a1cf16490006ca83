import { attemptSync } from '../../../foundation/attemptSync.ts';
import type { JsonValue } from '../../../foundation/validate/json.ts';

export type JsonRead = { kind: 'ready'; value: JsonValue } | { kind: 'too-large' | 'broken' };

// Parsing can't be interrupted, and a small file of nothing but brackets would keep the page busy for half a minute.
const MOST_VALUES = 6_000_000;
const MOST_CONTAINERS = 2_000_000;
const MOST_DEPTH = 5000;

const [QUOTE, BACKSLASH, COMMA] = [0x22, 0x5c, 0x2c];
const [OPEN_LIST, CLOSE_LIST, OPEN_OBJECT, CLOSE_OBJECT] = [0x5b, 0x5d, 0x7b, 0x7d];

function isParsedSoon(bytes: Uint8Array): boolean {
  let [values, containers, depth] = [0, 0, 0];
  for (let at = 0; at < bytes.length; at++) {
    const byte = bytes[at];
    if (byte === QUOTE) {
      for (at++; at < bytes.length && bytes[at] !== QUOTE; at++) if (bytes[at] === BACKSLASH) at++;
    } else if (byte === COMMA) values++;
    else if (byte === OPEN_LIST || byte === OPEN_OBJECT) {
      containers++;
      if (++depth > MOST_DEPTH) return false;
    } else if (byte === CLOSE_LIST || byte === CLOSE_OBJECT) depth--;
  }
  return values <= MOST_VALUES && containers <= MOST_CONTAINERS;
}

export function readJson(bytes: Uint8Array): JsonRead {
  if (!isParsedSoon(bytes)) return { kind: 'too-large' };
  const text = new TextDecoder().decode(bytes);
  const parsed = attemptSync((): JsonValue => JSON.parse(text));
  return parsed.ok ? { kind: 'ready', value: parsed.value } : { kind: 'broken' };
}
