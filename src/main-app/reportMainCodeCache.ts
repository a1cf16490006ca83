import { join } from 'node:path';
import { CODE_CACHE_FOLDER, type CodeCache } from '../contracts/boot/stages.ts';
import { type Clock, delayWith, realClock } from '../foundation/clock.ts';
import { reportDesktopEdgeFailureClass } from '../foundation/errors/edgeFailures.ts';
import { findSystemErrno } from '../foundation/errors/errorCause.ts';
import { errorClassOf } from '../foundation/errors/errorText.ts';

/** Long enough for the start to be over, which writing would slow down. */
const PERSIST_DELAY_MS = 10_000;

/** Keeps a bundle's compiled code for the next start, unless this one found it there. */
export function reportMainCodeCache(codeCache: CodeCache, userData: string, clock: Clock = realClock) {
  const { read } = codeCache;
  if (read.kind === 'failed' || read.kind === 'rejected') {
    const errorClass = read.kind === 'failed' ? read.errorClass : read.kind;
    reportDesktopEdgeFailureClass('startup', 'code-cache-read', errorClass);
  }
  const keep = async () => {
    // By now, the bundle may have loaded more code that wasn't in the cache.
    if (codeCache.read.kind !== 'hit') await codeCache.persist(join(userData, CODE_CACHE_FOLDER));
  };
  delayWith(clock, PERSIST_DELAY_MS)
    .then(keep)
    .catch((error: unknown) => {
      const errorClass = findSystemErrno(error) ?? errorClassOf(error);
      reportDesktopEdgeFailureClass('startup', 'code-cache-write', errorClass);
    });
}
