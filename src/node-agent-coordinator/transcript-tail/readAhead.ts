import type { TailPage } from '../../contracts/coordinator/tailPage.ts';
import type { ReadTranscript } from './reads.ts';

/** Opening a chat takes over the read that was begun ahead of need, if it is still under way. */
export function sharingReadsAhead(readTranscript: ReadTranscript): ReadTranscript {
  const ahead = new Map<string, Promise<TailPage>>();
  return async (read, signal) => {
    const { id, sessionId = '', limit, unreadBoundaryAt = null } = read;
    if (read.beforeSeq !== undefined) return readTranscript(read, signal);
    const key = JSON.stringify([id, sessionId, limit, unreadBoundaryAt]);
    const begun = ahead.get(key);
    ahead.delete(key);
    if (begun)
      try {
        return await begun;
      } catch {
        signal?.throwIfAborted();
      }
    const reading = readTranscript(read, signal);
    if (!read.background) return reading;
    ahead.set(key, reading);
    try {
      return await reading;
    } finally {
      if (ahead.get(key) === reading) ahead.delete(key);
    }
  };
}
