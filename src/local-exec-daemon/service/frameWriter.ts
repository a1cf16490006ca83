import type { WebSocket } from 'ws';
import type { ExecutorResponse, Respond } from '../executor/executorResponse.ts';
import { toJsonTransportResponse } from '../executor/jsonFrames.ts';

export const FULL_BYTES = 1024 * 1024;

/**
 * Writes responses to the box's socket, which knows a file only as one message. A large one goes out in fragments of
 * that message, so it never lies in memory whole, and other answers wait until it has ended. Its `kind` comes last:
 * a file that fails halfway ends as a "file-error".
 */
export function createFrameWriter(socket: WebSocket): Respond {
  /** `rest`: bytes left over, since base64 takes three at a time. */
  let file: { requestId: string; rest: Uint8Array } | undefined;
  const held: (() => void)[] = [];

  const send = (text: string, fin: boolean) => {
    const sent = new Promise<void>((resolve) => socket.send(text, { fin }, () => resolve()));
    return socket.bufferedAmount > FULL_BYTES ? sent : undefined;
  };
  const write = (response: ExecutorResponse) => {
    if (response.kind === 'file' && response.hasMore) {
      const start = file ? '' : '{"bytesBase64":"';
      const bytes = Buffer.concat([file?.rest, response.bytes].filter((piece) => piece !== undefined));
      const end = bytes.length - (bytes.length % 3);
      file = { requestId: response.requestId, rest: bytes.subarray(end) };
      return send(start + bytes.toString('base64', 0, end), false);
    }
    if (!file) {
      const frame = toJsonTransportResponse(response);
      return frame && send(JSON.stringify(frame), true);
    }
    const last = response.kind === 'file' ? response.bytes : undefined;
    const bytes = Buffer.concat([file.rest, last ?? new Uint8Array()]);
    const fields = response.kind === 'file' ? { kind: 'file', requestId: response.requestId } : response;
    file = undefined;
    return send(`${bytes.toString('base64')}",${JSON.stringify(fields).slice(1)}`, true);
  };

  return function respond(response): void | Promise<void> {
    if (file && file.requestId !== response.requestId)
      return new Promise((resolve) => held.push(() => resolve(respond(response))));
    const room = write(response);
    if (!file) for (const resume of held.splice(0)) resume();
    return room;
  };
}
