import { readFile, stat } from 'node:fs/promises';
import type { ArgsOf } from '../../../contracts/host/mainEdge.ts';
import type { Clock, Handle } from '../../../foundation/clock.ts';
import { errorClassText } from '../../../foundation/errors/errorText.ts';
import { mediaTypeOf } from '../../../foundation/model/files/fileKinds.ts';
import { createDeadlinePolicy } from '../../../foundation/timing/deadline.ts';
import { createDebouncePolicy } from '../../../foundation/timing/debounce.ts';
import { isOneOf } from '../../../foundation/validate/records.ts';
import { OrvoBotImagePrecaptionOutcome as Outcome } from '../../../proto/duzaziru/v1/chat_turns_pb.js';

const CAPTIONABLE_TYPES = ['image/png', 'image/jpeg', 'image/webp', 'image/gif'];
const BYTE_CAP = 8 * 1024 * 1024;
const PAUSE_MS = 5 * 60_000;

type Precaption = ArgsOf<'precaptionStagedAttachment'>;

export interface PrecaptionDeps {
  clock: Clock;
  localStagedPath(path: string): string | null;
  start(
    request: Omit<Precaption, 'path'> & { image: Uint8Array; mimeType: string },
    signal: AbortSignal,
  ): Promise<{ outcome: Outcome }>;
  onFailure(errorClass: string): void;
}

/** Has the backend describe a staged image while the user is still writing. Nothing waits for it. */
export interface StagedImagePrecaption {
  schedule(request: Precaption): void;
  /** The file is being sent: a request under way is left to finish, and none begins. */
  commit(path: string): void;
  cancel(path: string): void;
  cancelAll(): void;
}

interface Entry {
  debounced: Handle;
  abort: AbortController;
  phase: 'waiting' | 'started' | 'committed';
}

export function createStagedImagePrecaption(deps: PrecaptionDeps): StagedImagePrecaption {
  const { clock, localStagedPath, start, onFailure } = deps;
  const debounce = createDebouncePolicy({ name: 'tamb-staged-image-precaption', delayMs: 800, clock });
  const deadline = createDeadlinePolicy({
    name: 'tamb-staged-image-precaption-rpc',
    timeoutMs: 30_000,
    clock,
  });
  const entries = new Map<string, Entry>();
  let pausedUntilMs = 0;

  const run = async ({ path, ...context }: Precaption, mimeType: string, entry: Entry) => {
    const { signal } = entry.abort;
    entry.phase = 'started';
    try {
      const { size } = await stat(path);
      if (size === 0 || size > BYTE_CAP || clock.now() < pausedUntilMs) return;
      const image = await readFile(path, { signal });
      const { outcome } = await deadline.run(
        (bound) => start({ ...context, image, mimeType }, bound),
        signal,
      );
      if (outcome === Outcome.SKIPPED) pausedUntilMs = clock.now() + PAUSE_MS;
    } catch (error) {
      if (!signal.aborted) onFailure(errorClassText(error));
    } finally {
      if (entries.get(path) === entry) entries.delete(path);
    }
  };
  const cancel = (path: string) => {
    const entry = entries.get(path);
    entries.delete(path);
    entry?.debounced.dispose();
    if (entry?.phase !== 'committed') entry?.abort.abort();
  };

  return {
    schedule(request) {
      const { path } = request;
      const type = mediaTypeOf(path);
      if (!localStagedPath(path) || !isOneOf(CAPTIONABLE_TYPES, type)) return;
      cancel(path);
      const debounced = debounce.wrap(() => void run(request, type, entry));
      const entry: Entry = { debounced, abort: new AbortController(), phase: 'waiting' };
      entries.set(path, entry);
      debounced();
    },
    commit(path) {
      const entry = entries.get(path);
      if (entry?.phase === 'waiting') cancel(path);
      else if (entry) entry.phase = 'committed';
    },
    cancel,
    cancelAll: () => [...entries.keys()].forEach(cancel),
  };
}
