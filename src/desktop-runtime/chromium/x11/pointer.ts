import type { Point } from '../../contract/values.ts';
import type { XConnection } from './connection.ts';
import { request } from './packets.ts';

const QUERY_POINTER = 38;
const KEY_PRESS = 2;

/** Where the pointer is. Each read asks anew and gives the last answer; a key of ours tells it at once. */
export function followPointer({ root, ask, onEvent }: XConnection): () => Point {
  let at: Point = { x: 0, y: 0 };
  let isAsking = false;
  const look = async () => {
    if (isAsking) return;
    isAsking = true;
    const reply = await ask(request(QUERY_POINTER, 0, root)).catch(() => null);
    isAsking = false;
    if (reply) at = { x: reply.readInt16LE(16), y: reply.readInt16LE(18) };
  };
  onEvent((event) => {
    if ((event[0]! & 0x7f) === KEY_PRESS) at = { x: event.readInt16LE(20), y: event.readInt16LE(22) };
  });
  void look();
  return () => {
    void look();
    return at;
  };
}
