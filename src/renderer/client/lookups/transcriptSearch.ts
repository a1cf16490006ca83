import type { SearchPage } from '../../../contracts/coordinator/searchResults.ts';
import type { Clock } from '../../../foundation/clock.ts';
import { type CellView, createCell } from '../../../foundation/resources/cell.ts';
import { ClientError } from '../../../foundation/resources/clientFailure.ts';
import { type ReadState, shownValue } from '../../../foundation/resources/readState.ts';
import { createDebouncePolicy } from '../../../foundation/timing/debounce.ts';
import { reportOutcome } from '../../platform/errorReports.ts';

/** How far back a search has looked. `stale`: the results are still those of an earlier query. */
export type ScanCoverage =
  { kind: 'stale' | 'complete' | 'recent' } | { kind: 'resumable'; isSearchingOlder: boolean };

export interface SearchMetadata {
  answeredQuery: string;
  coverage: ScanCoverage;
}

export interface TranscriptSearch<Match> {
  results: CellView<ReadState<readonly Match[]>>;
  metadata: CellView<SearchMetadata>;
  setQuery(query: string): void;
  searchOlder(): void;
  retry(): void;
  noteReconnect(): void;
  reset(): void;
  dispose(): void;
}

type Search<Match> = (
  args: { query: string; limit: number; continuation?: string },
  options: { signal: AbortSignal },
) => Promise<SearchPage<Match>>;

const PAGE_SIZE = 30;
const TYPING_PAUSE_MS = 200;
const NOTHING_ASKED: SearchMetadata = { answeredQuery: '', coverage: { kind: 'complete' } };

/** A search of all conversations. The newest query wins; until it is answered, the last results stay. */
export function createTranscriptSearch<Match>(
  name: string,
  search: Search<Match>,
  clock: Clock,
): TranscriptSearch<Match> {
  const results = createCell<ReadState<readonly Match[]>>({ status: 'empty' }, { name });
  const metadata = createCell(NOTHING_ASKED);
  let query = '';
  let continuation: string | null = null;
  let asking = new AbortController();

  function supersede(): AbortSignal {
    asking.abort();
    asking = new AbortController();
    return asking.signal;
  }
  const cover = (coverage: ScanCoverage) => metadata.update((old) => ({ ...old, coverage }));

  async function ask(signal: AbortSignal): Promise<void> {
    if (signal.aborted) return;
    const previous = shownValue(results.get());
    const earlier = continuation === null ? [] : (previous ?? []);
    if (continuation === null) results.set({ status: 'loading', ...(previous && { previous }) });
    else cover({ kind: 'resumable', isSearchingOlder: true });
    try {
      const { matches, coverage } = await search(
        { query, limit: PAGE_SIZE, ...(continuation && { continuation }) },
        { signal },
      );
      if (signal.aborted) return;
      continuation = coverage.isComplete ? null : coverage.continuation;
      results.set({ status: 'ready', value: [...earlier, ...matches] });
      metadata.set({
        answeredQuery: query,
        coverage: continuation
          ? { kind: 'resumable', isSearchingOlder: false }
          : { kind: coverage.isComplete ? 'complete' : 'recent' },
      });
    } catch (error) {
      if (signal.aborted) return;
      if (continuation !== null) cover({ kind: 'resumable', isSearchingOlder: false });
      if (!(error instanceof ClientError)) throw error;
      results.set({
        status: 'failed',
        failure: error.failure,
        ...(earlier.length > 0 && { previous: earlier }),
      });
    }
  }
  const start = (signal: AbortSignal) => reportOutcome('transcript-search', ask(signal));
  const startSoon = createDebouncePolicy({ name: 'transcript-search', delayMs: TYPING_PAUSE_MS, clock }).wrap(
    start,
  );

  function retry(): void {
    if (results.get().status === 'failed') start(supersede());
  }
  function reset(): void {
    supersede();
    [query, continuation] = ['', null];
    results.set({ status: 'empty' });
    metadata.set(NOTHING_ASKED);
  }

  return {
    results,
    metadata,
    setQuery(typed) {
      if (typed.trim() === query) return;
      [query, continuation] = [typed.trim(), null];
      if (query === '') return reset();
      const previous = shownValue(results.get());
      results.set({ status: 'loading', ...(previous && { previous }) });
      cover({ kind: 'stale' });
      startSoon(supersede());
    },
    searchOlder() {
      const { coverage } = metadata.get();
      if (coverage.kind === 'resumable' && !coverage.isSearchingOlder) start(supersede());
    },
    retry,
    noteReconnect: retry,
    reset,
    dispose() {
      startSoon.dispose();
      reset();
    },
  };
}
