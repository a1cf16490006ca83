import { connect } from 'node:net';
import { setImmediate } from 'node:timers';
import { onAbort } from '../timing/abort.ts';
import { isUnknownRecord } from '../validate/records.ts';
import { HelperError, SidecarError } from './helperErrors.ts';

export type HelperReply = Record<string, unknown>;

const MAX_REPLY_LENGTH = 64 * 1024 * 1024;

function parseReply(line: string): HelperReply {
  const reply: unknown = JSON.parse(line);
  if (!isUnknownRecord(reply)) throw new SidecarError('sidecar_invalid_reply');
  if (typeof reply.error === 'string') throw new HelperError(reply.error);
  return reply;
}

/** Sends one line and reads one back, on a connection of its own. A limit of 0 means none. */
export async function sendHelperRequest(
  socketPath: string,
  line: string,
  timeoutMs: number,
  signal?: AbortSignal,
): Promise<HelperReply> {
  if (signal?.aborted) throw new SidecarError('sidecar_aborted');
  const { promise: firstLine, resolve, reject } = Promise.withResolvers<string>();
  const socket = connect(socketPath, () => socket.write(line)).setEncoding('utf8');
  const cancellation = onAbort(signal, () => reject(new SidecarError('sidecar_aborted')));
  let received = '';
  socket.setTimeout(timeoutMs);
  socket.on('timeout', () => {
    // After a busy spell timers fire first, while the answer already waits to be read.
    const { bytesRead } = socket;
    setImmediate(() => socket.bytesRead === bytesRead && reject(new SidecarError('sidecar_timeout')));
  });
  socket.on('data', (chunk: string) => {
    const end = chunk.indexOf('\n');
    if (end !== -1) resolve(received + chunk.slice(0, end));
    else if ((received += chunk).length > MAX_REPLY_LENGTH) reject(new SidecarError('sidecar_invalid_reply'));
  });
  socket.on('error', reject).on('close', () => reject(new SidecarError('sidecar_closed')));
  try {
    return parseReply(await firstLine);
  } finally {
    cancellation.dispose();
    socket.destroy();
  }
}
