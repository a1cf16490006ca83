import { randomUUID } from 'node:crypto';
import { createWriteStream, rmSync } from 'node:fs';
import { rename, rm } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { pipeline } from 'node:stream/promises';
import { attemptSync } from '../../../foundation/attemptSync.ts';
import { reportDesktopEdgeFailure } from '../../../foundation/errors/edgeFailures.ts';

/** Writes beside the target and renames at the end, so a transfer that breaks off leaves what was there. */
export async function replaceFile(target: string, content: AsyncIterable<Uint8Array>): Promise<void> {
  const partial = join(dirname(target), `.${randomUUID()}.part`);
  // If the app quits in the middle, nobody would find the partial file.
  const removeAtExit = () => attemptSync(() => rmSync(partial, { force: true }));
  process.once('exit', removeAtExit);
  try {
    await pipeline(content, createWriteStream(partial, { flags: 'wx' }));
    await rename(partial, target);
  } catch (error) {
    await rm(partial, { force: true }).catch((left: unknown) =>
      reportDesktopEdgeFailure('media', 'write', left),
    );
    throw error;
  } finally {
    process.off('exit', removeAtExit);
  }
}
