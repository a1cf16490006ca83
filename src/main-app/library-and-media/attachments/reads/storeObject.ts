import { createDeadlinePolicy } from '../../../../foundation/timing/deadline.ts';
import { readBodyWithCap } from '../../../accounts/account-data/cappedBody.ts';
import { type StoreAccess, StoreStatusError } from '../presignedUrls.ts';
import type { ReadResolver, ResolverDeps } from './resolveReads.ts';
import type { ReadTarget } from './storePaths.ts';

const ANSWER_MS = 30_000;
const READ_MS = 120_000;

/** A file that the store has. */
export interface StoreObject {
  key: string;
  sizeBytes: number;
  etag: string;
  /** The body is the caller's to read or cancel. */
  fetch(range: string | null, signal: AbortSignal): Promise<Response>;
  read(offset: number, length: number): Promise<Buffer>;
}

export async function findStoreObject(
  target: ReadTarget,
  resolver: ReadResolver,
  { fetch, clock }: StoreAccess & Pick<ResolverDeps, 'clock'>,
): Promise<StoreObject | null> {
  const found = await resolver.resolve(target);
  if (!found) return null;

  const get = async (range: string | null, signal: AbortSignal) => {
    const init = { headers: new Headers(range ? { range } : {}), signal, redirect: 'error' } as const;
    const response = await fetch(found.url, init);
    if (response.status !== 403) return response;
    // The address has expired early, or was revoked.
    await response.body?.cancel();
    resolver.forget(target.key);
    const fresh = await resolver.resolve(target);
    if (!fresh) throw new StoreStatusError(403);
    return fetch(fresh.url, init);
  };
  const read = async (offset: number, length: number, signal: AbortSignal) => {
    const response = await get(`bytes=${offset}-${offset + length - 1}`, signal);
    // A store that ignores the range has still answered rightly when all was asked for.
    if (response.status !== 206 && !(response.status === 200 && length === found.sizeBytes)) {
      await response.body?.cancel();
      throw new StoreStatusError(response.status);
    }
    const bytes = await readBodyWithCap(response, length);
    if (bytes?.length !== length)
      throw new RangeError('The store returned more or fewer bytes than requested');
    return Buffer.from(bytes.buffer);
  };
  const within = (timeoutMs: number) =>
    createDeadlinePolicy({ name: 'store-attachment-fetch', timeoutMs, clock });

  return {
    key: target.key,
    sizeBytes: found.sizeBytes,
    etag: found.etag,
    fetch: (range, signal) =>
      within(ANSWER_MS).run((bound) => get(range, AbortSignal.any([bound, signal])), signal),
    read: async (offset, length) =>
      length === 0 ? Buffer.alloc(0) : within(READ_MS).run((signal) => read(offset, length, signal)),
  };
}
