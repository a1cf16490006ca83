import { readFileSync } from 'node:fs';
import { connect, type Socket } from 'node:net';
import { homedir, hostname } from 'node:os';
import { join } from 'node:path';
import { attemptSync } from '../../../foundation/attemptSync.ts';

/** What the server wants to see before it talks to us. */
export interface Authority {
  name: string;
  data: Buffer;
}

/** Null when `DISPLAY` names no display. */
export function connectToDisplay({ DISPLAY = '' }: NodeJS.ProcessEnv): Socket | null {
  const [, host, number] = readDisplayName(DISPLAY) ?? [];
  if (number === undefined) return null;
  if (!host || host === 'unix') return connect(`/tmp/.X11-unix/X${number}`);
  return connect(6000 + Number(number), host);
}

/** Without a matching entry the server may still let local programs in. */
export function readAuthority({ DISPLAY = '', XAUTHORITY }: NodeJS.ProcessEnv): Authority {
  const [, , display] = readDisplayName(DISPLAY) ?? [];
  const file = attemptSync(() => readFileSync(XAUTHORITY || join(homedir(), '.Xauthority')));
  const entries = file.ok ? Array.from(readEntries(file.value)) : [];
  const isOurs = ({ family, address }: Entry) => family === ANY_HOST || address === hostname();
  const usable = entries.filter(({ number, name }) => name === COOKIE && (!number || number === display));
  return usable.find(isOurs) ?? usable[0] ?? { name: '', data: Buffer.alloc(0) };
}

const readDisplayName = (name: string) => /^(.*):(\d+)(?:\.\d+)?$/.exec(name);

const COOKIE = 'MIT-MAGIC-COOKIE-1';
const ANY_HOST = 0xffff;

interface Entry extends Authority {
  family: number;
  address: string;
  number: string;
}

function* readEntries(file: Buffer): Generator<Entry> {
  let at = 0;
  const next = () => {
    const length = file.readUInt16BE(at);
    at += 2 + length;
    return file.subarray(at - length, at);
  };
  // Every field has a length before it, so the shortest entry takes ten bytes.
  while (at + 10 <= file.length) {
    const family = file.readUInt16BE(at);
    at += 2;
    const [address, number, name, data] = [next(), next(), next(), next()];
    yield { family, address: String(address), number: String(number), name: String(name), data };
  }
}
