import { mkdir, readdir, readFile, rm, stat } from 'node:fs/promises';
import { join } from 'node:path';
import { rosterPhotoKey } from '../../contracts/host/rosterPhotos.ts';
import type { Clock } from '../../foundation/clock.ts';
import { writeFileAtomic } from '../../foundation/durable/atomicWrite.ts';
import { errorLogTag } from '../../foundation/errors/errorText.ts';
import { createTaskQueue } from '../../foundation/tasks/taskQueue.ts';
import { createDeadlinePolicy, DeadlineExceededError } from '../../foundation/timing/deadline.ts';
import { readBodyWithCap } from '../accounts/account-data/cappedBody.ts';

export type PhotoFetchResult =
  { bytes: Uint8Array<ArrayBuffer> } | { bytes: null; retry: boolean; failure: string };

export type FetchPhoto = (url: string, init: { signal: AbortSignal }) => Promise<Response>;

/** Pictures of people and Bots from the web, as files in a folder of bounded size. */
export interface RosterPhotoCache {
  fetch(url: string): Promise<PhotoFetchResult>;
  read(key: string): Promise<Uint8Array<ArrayBuffer> | null>;
  /** Answers the keys of the photos that had to make room. */
  write(key: string, bytes: Uint8Array): Promise<string[]>;
}

const ENTRY_LIMIT = 500;
const FETCH_CONCURRENCY = 4;
export const PHOTO_MAX_BYTES = 5 * 1024 * 1024;

export function createRosterPhotoCache(deps: {
  folder: string;
  fetch: FetchPhoto;
  clock: Clock;
  entryLimit?: number;
}): RosterPhotoCache {
  const { folder, clock, entryLimit = ENTRY_LIMIT } = deps;
  const deadline = createDeadlinePolicy({ name: 'roster-photo-fetch', timeoutMs: 10_000, clock });
  const lanes = Array.from({ length: FETCH_CONCURRENCY }, () => ({ queue: createTaskQueue(), load: 0 }));

  const download = async (url: string, signal: AbortSignal): Promise<PhotoFetchResult> => {
    const response = await deps.fetch(url, { signal });
    if (!response.ok || !response.headers.get('content-type')?.startsWith('image/')) {
      await response.body?.cancel();
      return {
        bytes: null,
        retry: !response.ok,
        failure: response.ok ? 'content-type' : `http-${response.status}`,
      };
    }
    const bytes = await readBodyWithCap(response, PHOTO_MAX_BYTES);
    return bytes ? { bytes } : { bytes: null, retry: false, failure: 'oversize' };
  };

  return {
    async fetch(url) {
      const lane = lanes.reduce((least, next) => (next.load < least.load ? next : least));
      lane.load++;
      try {
        return await lane.queue.run(() => deadline.run((signal) => download(url, signal)));
      } catch (error) {
        const failure =
          error instanceof DeadlineExceededError ? 'fetch-deadline' : `network-${errorLogTag(error)}`;
        return { bytes: null, retry: true, failure };
      } finally {
        lane.load--;
      }
    },
    read: async (key) => (isKey(key) ? readFile(join(folder, key)).catch(() => null) : null),
    async write(key, bytes) {
      await mkdir(folder, { recursive: true });
      await writeFileAtomic(join(folder, key), bytes);
      const keys = (await readdir(folder)).filter(isKey);
      if (keys.length <= entryLimit) return [];
      const dated = await Promise.all(
        keys.map(async (name) => ({
          name,
          atMs: (await stat(join(folder, name)).catch(() => null))?.mtimeMs ?? 0,
        })),
      );
      const pruned = dated
        .sort((one, other) => one.atMs - other.atMs)
        .slice(0, -entryLimit)
        .map(({ name }) => name);
      await Promise.all(pruned.map((name) => rm(join(folder, name), { force: true })));
      return pruned;
    },
  };
}

const isKey = (name: string) => rosterPhotoKey.check(name, []).ok;
