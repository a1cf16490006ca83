import type { AttachmentText } from '../../../contracts/host/attachments.ts';
import type { DocumentSnapshot } from '../../../contracts/host/library.ts';
import type { DocumentLocator } from '../../../contracts/host/pages.ts';
import type { Clock } from '../../../foundation/clock.ts';
import { createListeners } from '../../../foundation/ports/listeners.ts';
import type { CellView } from '../../../foundation/resources/cell.ts';
import { ClientError } from '../../../foundation/resources/clientFailure.ts';
import type { ReadState } from '../../../foundation/resources/readState.ts';
import { createResource, type Resource } from '../../../foundation/resources/resource.ts';
import { createDeadlinePolicy, DeadlineExceededError } from '../../../foundation/timing/deadline.ts';
import { withoutAbsent } from '../../../foundation/withoutAbsent.ts';

export type ExcerptRequest =
  | {
      kind: 'document';
      locator: DocumentLocator;
      groupChatId?: string | undefined;
      /** With another value, the text is read anew. */
      updatedAtMs?: number | null;
    }
  | { kind: 'file'; source: string; agentId?: string | undefined };

interface CallOptions {
  signal: AbortSignal;
}

export interface ExcerptSource {
  getDocument(
    of: { locator: DocumentLocator; groupChatId?: string },
    options: CallOptions,
  ): Promise<Pick<DocumentSnapshot, 'source'>>;
  readText(of: { path: string; agentId?: string }, options: CallOptions): Promise<AttachmentText | null>;
}

interface Entry {
  state: CellView<ReadState<string>>;
  listeners: ReturnType<typeof createListeners>;
  resource: Resource<string> | null;
}

const MOST_IDLE = 64;
const TIMEOUT_MS = 15_000;

const initial: ReadState<string> = { status: 'loading' };

const tooLate = (cause: DeadlineExceededError) =>
  new ClientError(
    {
      code: 'library/excerpt-late',
      boundary: 'client',
      retry: { owner: 'libraryExcerpts', command: 'refresh' },
    },
    undefined,
    { cause },
  );

export const excerptKeyOf = (request: ExcerptRequest): string => JSON.stringify(request);

/** Null for a file that isn't a text. */
async function readExcerptSource(
  source: ExcerptSource,
  request: ExcerptRequest,
  signal: AbortSignal,
): Promise<string | null> {
  if (request.kind === 'document') {
    const { locator, groupChatId } = request;
    return (await source.getDocument({ locator, ...withoutAbsent({ groupChatId }) }, { signal })).source;
  }
  const { source: path, agentId } = request;
  const answer = await source.readText({ path, ...withoutAbsent({ agentId }) }, { signal });
  return answer?.kind === 'text' ? answer.text : null;
}

/** The texts whose beginnings previews show. A limited number of those that nobody looks at is kept. */
export function createExcerptReader({ clock, ...source }: ExcerptSource & { clock: Clock }) {
  const deadline = createDeadlinePolicy({
    name: 'library-excerpt.read-deadline',
    timeoutMs: TIMEOUT_MS,
    clock,
  });
  /** Oldest first. */
  const entries = new Map<string, Entry>();

  function trim(): void {
    for (const [key, { listeners, resource }] of entries) {
      if (entries.size <= MOST_IDLE) return;
      if (listeners.count > 0) continue;
      resource?.dispose();
      entries.delete(key);
    }
  }
  function entryOf(key: string): Entry {
    const known = entries.get(key);
    if (known) return known;
    const listeners = createListeners();
    const entry: Entry = {
      listeners,
      resource: null,
      state: {
        get: () => entry.resource?.snapshots.get() ?? initial,
        subscribe(listener) {
          const stop = listeners.add(listener);
          return () => {
            stop();
            trim();
          };
        },
      },
    };
    entries.set(key, entry);
    return entry;
  }

  return {
    snapshotsFor: (key: string): CellView<ReadState<string>> => entryOf(key).state,
    refresh: (key: string) => void entries.get(key)?.resource?.heal(),
    load(request: ExcerptRequest): void {
      const key = excerptKeyOf(request);
      const entry = entryOf(key);
      entries.delete(key);
      entries.set(key, entry);
      if (!entry.resource) {
        entry.resource = createResource<string>({
          read: (signal) =>
            deadline
              .run((running) => readExcerptSource(source, request, running), signal)
              .catch((error: unknown) => {
                throw error instanceof DeadlineExceededError ? tooLate(error) : error;
              }),
          clock,
        });
        entry.resource.snapshots.subscribe(entry.listeners.tell);
        entry.listeners.tell();
      }
      if (!['ready', 'empty'].includes(entry.state.get().status)) void entry.resource.load();
      trim();
    },
    reset() {
      for (const { resource, listeners } of entries.values()) {
        resource?.reset();
        listeners.tell();
      }
    },
    dispose() {
      for (const { resource } of entries.values()) resource?.dispose();
      entries.clear();
    },
  };
}
