import { join } from 'node:path';
import { CODE_CACHE_FOLDER, type CodeCache } from '../contracts/boot/stages.ts';
import { type Clock, delayWith, realClock } from '../foundation/clock.ts';
import { reportDesktopEdgeFailureClass } from '../foundation/errors/edgeFailures.ts';
import { findSystemErrno } from '../foundation/errors/errorCause.ts';
import { errorClassOf } from '../foundation/errors/errorText.ts';

/** Long enough for the start to be over, which writing would slow down. */
const PERSIST_DELAY_MS = 10_000;

/** Keeps the host's compiled code for the next start, as far as this one didn't find it there. */
export function reportMainCodeCache(codeCache: CodeCache, userData: string, clock: Clock = realClock) {
  const keep = async () => {
    const read = codeCache.read();
    if (read.kind === 'hit') return;
    if (read.kind !== 'absent') {
      const errorClass = read.kind === 'failed' ? read.errorClass : read.kind;
      reportDesktopEdgeFailureClass('startup', 'code-cache-read', errorClass);
    }
    await codeCache.persist(join(userData, CODE_CACHE_FOLDER));
  };
  delayWith(clock, PERSIST_DELAY_MS)
    .then(keep)
    .catch((error: unknown) => {
      const errorClass = findSystemErrno(error) ?? errorClassOf(error);
      reportDesktopEdgeFailureClass('startup', 'code-cache-write', errorClass);
    });
}
