import type { LinkImageMode } from '../../../contracts/host/linkMetadata.ts';
import { hostClassOf } from '../../../foundation/model/links/previewHosts.ts';
import type { LinkReadState } from '../../client/lookups/linkMetadata.ts';
import type { LinkPreviews } from './linkPreviewFacts.ts';

const outcomes = {
  loading: null,
  ready: 'ready',
  empty: 'empty',
  unavailable: 'empty',
  failed: 'failed',
} as const;

function heldOf(state: LinkReadState) {
  if (state.status === 'loading') return state.previous ? 'loading' : 'nothing';
  return state.status === 'failed' ? 'failed' : 'ready';
}

/** Reports, once, how long the user waited for a preview. Returns a function that ends the watch. */
export function watchLinkPreviewSettle(
  { linkMetadata, clock, reports }: Omit<LinkPreviews, 'pendingFaviconLoads'>,
  url: string,
  surface: 'hover' | 'row',
  image: LinkImageMode = 'card',
): () => void {
  const state = linkMetadata.stateFor(url, image);
  const openedAtMs = clock.monotonicNow();
  const heldAtOpen = heldOf(state.get());
  let isReported = false;

  const report = (outcome: 'ready' | 'empty' | 'failed' | 'closed_before_settle' | null) => {
    if (isReported || outcome === null) return;
    isReported = true;
    unsubscribe();
    reports.reportClientFailure({
      kind: 'chip_first_content',
      surface,
      hostClass: hostClassOf(URL.parse(url)?.hostname ?? ''),
      heldAtOpen,
      outcome,
      waitMs: clock.monotonicNow() - openedAtMs,
      urlBytes: new TextEncoder().encode(url).length,
    });
  };
  const reportIfSettled = () => report(outcomes[state.get().status]);
  const unsubscribe = state.subscribe(reportIfSettled);
  // After a failure, opening reads again.
  if (heldAtOpen !== 'failed') reportIfSettled();
  return () => report('closed_before_settle');
}
