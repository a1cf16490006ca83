import { Socket } from 'node:net';
import type { Readable } from 'node:stream';
import { setImmediate as nextTurn } from 'node:timers/promises';
import { createDelayPolicy } from '../../foundation/timing/delay.ts';

const closing = createDelayPolicy({ name: 'shell-output-close', delayMs: 100 });
/** More than a pipe and its stream can hold, so more than the shell can have left unread. */
const MOST_BYTES_AFTER_EXIT = 2 * 1024 * 1024;

/**
 * Reads only as fast as the caller takes, which holds the writer back. A job in the background may keep the pipe open
 * long after its shell has exited: the output then ends with what has come, and the job's later output is dropped.
 */
export function readOutput(stream: Readable, exited: Promise<unknown>): AsyncIterable<Buffer> {
  let wake = () => {};
  let phase: 'running' | 'exited' | 'overdue' = 'running';
  const onNews = () => wake();
  // Listens before the first read: when a child exits, Node throws away the output that nobody listens for.
  stream.on('readable', onNews).on('close', onNews).on('end', onNews).on('error', onNews);
  void exited.then(() => {
    phase = 'exited';
    closing.arm(() => {
      phase = 'overdue';
      wake();
    });
  });

  async function* chunks() {
    let bytesLeft = MOST_BYTES_AFTER_EXIT;
    try {
      while (bytesLeft > 0) {
        const chunk: Buffer | null = stream.read();
        if (chunk) {
          if (phase !== 'running') bytesLeft -= chunk.length;
          yield chunk;
        } else if (stream.readableEnded || stream.destroyed) {
          return;
        } else if (phase !== 'overdue') {
          await new Promise<void>((resolve) => (wake = resolve));
        } else {
          // Two turns have a poll between them, so the pipe is known to be empty however busy the process was.
          await nextTurn();
          await nextTurn();
          if (stream.readableLength === 0) return;
        }
      }
    } finally {
      stream.off('readable', onNews).on('data', () => {});
      if (stream instanceof Socket) stream.unref();
    }
  }
  return chunks();
}
