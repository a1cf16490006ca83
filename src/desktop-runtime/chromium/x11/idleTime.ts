import { type Clock, realClock } from '../../../foundation/clock.ts';
import type { XConnection } from './connection.ts';
import { queryExtension } from './extensions.ts';
import { request } from './packets.ts';

const INITIALIZE = 0;
const LIST_COUNTERS = 1;
const QUERY_COUNTER = 5;
const CREATE_ALARM = 8;
const ALL_SETTINGS = 63;
const RISES_ABOVE = 0;
const FALLS_BELOW = 1;

/** Shorter pauses don't count: the server sends two events for each longer one, and none otherwise. */
const SHORTEST_PAUSE_MS = 10_000;

/** For how long nobody has touched keys or pointer, in any program. Rejects when the server doesn't count it. */
export async function followIdleTime(
  connection: XConnection,
  clock: Clock = realClock,
): Promise<() => number> {
  const { ask, tell, newId, onEvent } = connection;
  const sync = await queryExtension(connection, 'SYNC');
  await ask(request(sync.opcode, INITIALIZE, 3 | (1 << 8)));
  const counter = findCounter(await ask(request(sync.opcode, LIST_COUNTERS)), 'IDLETIME');
  let idleSince: number | null = null;
  const hear = (idleMs: number) => {
    idleSince = idleMs >= SHORTEST_PAUSE_MS ? clock.monotonicNow() - idleMs : null;
  };

  for (const change of [RISES_ABOVE, FALLS_BELOW]) {
    const [isRelative, high, step, tellsOfIt] = [0, 0, 0, 1];
    const threshold = [isRelative, high, SHORTEST_PAUSE_MS, change];
    tell(
      request(sync.opcode, CREATE_ALARM, newId(), ALL_SETTINGS, counter, ...threshold, step, step, tellsOfIt),
    );
  }
  onEvent((event) => {
    if ((event[0]! & 0x7f) === sync.firstEvent + 1) hear(readLong(event, 8));
  });
  hear(readLong(await ask(request(sync.opcode, QUERY_COUNTER, counter)), 8));
  return () => (idleSince === null ? 0 : clock.monotonicNow() - idleSince);
}

const readLong = (packet: Buffer, at: number) =>
  packet.readInt32LE(at) * 2 ** 32 + packet.readUInt32LE(at + 4);

function findCounter(reply: Buffer, wanted: string): number {
  let at = 32;
  for (let left = reply.readUInt32LE(8); left > 0; left--) {
    const end = at + 14 + reply.readUInt16LE(at + 12);
    if (reply.toString('latin1', at + 14, end) === wanted) return reply.readUInt32LE(at);
    at = (end + 3) & ~3;
  }
  throw new Error(`the X server has no counter "${wanted}"`);
}
