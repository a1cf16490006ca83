import { reportDesktopEdgeFailure } from '../../foundation/errors/edgeFailures.ts';
import { createTaskQueue } from '../../foundation/tasks/taskQueue.ts';

/** Null at once when there is no room. */
export type RunDecode = <T>(decode: () => T | Promise<T>, characters: number) => Promise<T> | null;

const MOST_DECODES = 8;
const MOST_CHARACTERS = 24 * 1024 * 1024;

/** A decoded picture is many times its file, so they take turns, and only so many may wait. */
export function createDecodeLimiter(pace: () => Promise<unknown>): RunDecode {
  const queue = createTaskQueue();
  const counted = { decodes: 0, characters: 0 };
  return (decode, characters) => {
    const hasRoom = counted.decodes < MOST_DECODES && counted.characters + characters <= MOST_CHARACTERS;
    if (counted.decodes > 0 && !hasRoom) return null;
    counted.decodes++;
    counted.characters += characters;
    return queue.run(async () => {
      try {
        await pace().catch((error: unknown) => reportDesktopEdgeFailure('link-preview', 'read', error));
        return await decode();
      } finally {
        counted.decodes--;
        counted.characters -= characters;
      }
    });
  };
}
