import type { LinkImageMode, LinkMetadata } from '../../../contracts/host/linkMetadata.ts';
import type { Clock } from '../../../foundation/clock.ts';
import { type Cell, type CellView, createCell } from '../../../foundation/resources/cell.ts';
import { ClientError } from '../../../foundation/resources/clientFailure.ts';
import { type ReadState, shownValue } from '../../../foundation/resources/readState.ts';
import { reportOutcome } from '../../platform/errorReports.ts';
import type { DesktopClient } from '../transport/desktopClient.ts';

export type LinkReadState = ReadState<LinkMetadata>;

/** What the host has learned of the pages that links lead to. Following a cell reads nothing: call a load. */
export interface LinkMetadataStore {
  /** `loading` with a `previous` value is a preview that is being refreshed, or whose picture is yet to come. */
  stateFor(url: string, image?: LinkImageMode): CellView<LinkReadState>;
  /** The newest answer of any read: enough for a title or a favicon. */
  knownFor(url: string): CellView<LinkMetadata | null>;
  /** Reads the whole preview, unless a fresh one is there. */
  load(url: string, image?: LinkImageMode): void;
  /** The early read, of the title and the favicon alone. */
  loadText(url: string): void;
  reset(): void;
  dispose(): void;
}

type ReadKind = LinkImageMode | 'text';

interface Link {
  known: Cell<LinkMetadata | null>;
  states: Record<LinkImageMode, Cell<LinkReadState>>;
  /** Until when no new read is needed; Infinity while one runs. */
  freshUntilMs: Partial<Record<ReadKind, number>>;
}

const FRESH_MS = 10 * 60_000;
const AFTER_FAILURE_MS = 15_000;
/** Previews hold their pictures, so only this many stay in memory. The host has them on disk. */
const MOST_LINKS = 200;

const loadingAfter = (previous: LinkMetadata | null | undefined): LinkReadState =>
  previous ? { status: 'loading', previous } : { status: 'loading' };

export function createLinkMetadataStore({
  desktop,
  clock,
}: {
  desktop: Pick<DesktopClient, 'getLinkMetadata'>;
  clock: Clock;
}): LinkMetadataStore {
  /** The links, in the order of their last use. */
  const links = new Map<string, Link>();
  let isDisposed = false;

  function linkOf(url: string): Link {
    const link = links.get(url) ?? {
      known: createCell<LinkMetadata | null>(null),
      states: { card: createCell(loadingAfter(null)), source: createCell(loadingAfter(null)) },
      freshUntilMs: {},
    };
    links.delete(url);
    for (const [oldest, { known, states }] of links) {
      if (links.size < MOST_LINKS) break;
      if ([known, states.card, states.source].every((cell) => cell.observerCount === 0)) links.delete(oldest);
    }
    links.set(url, link);
    return link;
  }

  function learn({ known, states }: Link, metadata: LinkMetadata): void {
    known.set(metadata);
    for (const state of Object.values(states))
      state.update((old) => (old.status === 'loading' && !old.previous ? loadingAfter(metadata) : old));
  }

  async function read(url: string, kind: ReadKind): Promise<void> {
    const link = linkOf(url);
    const { freshUntilMs } = link;
    if (isDisposed || clock.monotonicNow() < (freshUntilMs[kind] ?? -Infinity)) return;
    if (kind === 'text' && link.known.get()) return;
    const wasReset = () => link.freshUntilMs !== freshUntilMs;
    const state = kind === 'text' ? null : link.states[kind];
    const previous = (state && shownValue(state.get())) ?? link.known.get();
    freshUntilMs[kind] = Infinity;
    state?.set(loadingAfter(previous));
    try {
      const metadata = await desktop.getLinkMetadata(
        kind === 'text' ? { url, image: 'card', beforeHover: true } : { url, image: kind },
      );
      if (wasReset()) return;
      freshUntilMs[kind] = clock.monotonicNow() + FRESH_MS;
      state?.set(metadata ? { status: 'ready', value: metadata } : { status: 'empty' });
      // An early read that comes late knows less than the full one before it.
      if (metadata && (state || !link.known.get())) learn(link, metadata);
    } catch (error) {
      freshUntilMs[kind] = clock.monotonicNow() + AFTER_FAILURE_MS;
      if (!(error instanceof ClientError)) throw error;
      if (!wasReset())
        state?.set({ status: 'failed', failure: error.failure, ...(previous && { previous }) });
    }
  }

  function reset(): void {
    for (const link of links.values()) {
      link.freshUntilMs = {};
      link.known.set(null);
      for (const state of Object.values(link.states)) state.set(loadingAfter(null));
    }
  }

  return {
    stateFor: (url, image = 'card') => linkOf(url).states[image],
    knownFor: (url) => linkOf(url).known,
    load: (url, image = 'card') => reportOutcome('link-metadata', read(url, image)),
    loadText: (url) => reportOutcome('link-metadata', read(url, 'text')),
    reset,
    dispose() {
      isDisposed = true;
      reset();
    },
  };
}
