import { type ComponentType, createElement, type ReactNode, useEffect, useState } from 'react';
import type { TranscriptEntry } from '../../../../card-formats/transcriptEntry.ts';
import { transcriptCardKeyOf } from '../../../client/entries/entryKey.ts';
import { reportOutcome } from '../../../platform/errorReports.ts';
import { type LazyModule, lazyModule } from '../../../platform/lazyModule.tsx';
import type { TranscriptCardRoute } from '../../../platform/navigation/catalog/transcriptCards.ts';
import { useNavigationRuntime } from '../../../platform/navigation/views/NavigationProvider.tsx';
import { useStore } from '../../../platform/stores/useStoreSelector.ts';
import { preloadCardViews } from '../../cards/message/cardViews.ts';
import { markdownRenderer } from '../../markdown/renderers.ts';
import { calendarEventCardHeight } from '../../plane/estimates/cards/calendarEventHeight.ts';
import { approvalStackHeight } from '../../plane/estimates/requests/approvalHeights.ts';
import { DRAFT_PAGER_PX, draftCardHeight } from '../../plane/estimates/requests/draftCardHeight.ts';
import { requestCardHeight } from '../../plane/estimates/requests/requestCardHeight.ts';
import type { RowAdjacency } from '../../rows/adjacency.ts';

/** What the view of every card gets. */
export interface CardViewProps<Entry extends TranscriptEntry = TranscriptEntry> {
  entry: Entry;
  agentId: string;
  adjacency: RowAdjacency;
  /** All entries of the row, this one first, when they share it. */
  stack?: readonly TranscriptEntry[];
}

export const STANDALONE_ADJACENCY: RowAdjacency = {
  isContinuedFromPrev: false,
  isContinuedToNext: false,
  isGroupStart: true,
  isRunStart: true,
  isGroupEnd: true,
  isEntryStart: true,
};

export function useCardRoute(entry: TranscriptEntry): TranscriptCardRoute | undefined {
  const routes = useNavigationRuntime().catalog.transcriptCardsByProtocolKey;
  return routes[transcriptCardKeyOf(entry) ?? ''];
}

const views = new WeakMap<TranscriptCardRoute, LazyModule<{ default: unknown }>>();

function viewOf(card: TranscriptCardRoute) {
  const view = views.get(card) ?? lazyModule<{ default: unknown }>(card.view);
  views.set(card, view);
  return view;
}

/** Loads the views that the rows need while those are held back, so that no card changes its shape as it scrolls in. */
export function useHeldBodyWarmup(entries: readonly TranscriptEntry[], isHeld: boolean): void {
  const routes = useNavigationRuntime().catalog.transcriptCardsByProtocolKey;
  useEffect(() => {
    if (!isHeld || entries.length === 0) return;
    const cards = [...new Set(entries.map(transcriptCardKeyOf))].flatMap((key) => routes[key ?? ''] ?? []);
    for (const view of [markdownRenderer, ...cards.map(viewOf)]) reportOutcome('warm-up', view.preload());
    preloadCardViews(entries);
  }, [routes, entries, isHeld]);
}

export interface CardBodyProps<Props> {
  card: TranscriptCardRoute;
  props: Props;
  /** Shows until the view's code has loaded. Without it, the card's room stays empty. */
  placeholder?: ReactNode;
}

/** A view that can't be loaded ends in the row's error boundary, whose "Try again" loads it anew. */
export function CardBody<Props extends CardViewProps>({ card, props, placeholder }: CardBodyProps<Props>) {
  const view = viewOf(card);
  const loaded = useStore(view.loaded);
  const [failure, setFailure] = useState<{ error: unknown } | null>(null);
  useEffect(() => {
    view.preload().catch((error: unknown) => setFailure({ error }));
  }, [view]);
  // A card's folder says which entries it draws, and with that which properties it takes.
  if (loaded) return createElement(loaded.default as ComponentType<Props>, props);
  if (failure) throw failure.error;
  return (
    placeholder ?? <div data-row-placeholder style={{ height: heightOf(props) ?? card.placeholderHeight }} />
  );
}

/** A settled request is much lower than an open one. */
function heightOf({ entry, stack }: CardViewProps): number | null {
  const draftPx = draftCardHeight(entry);
  if (draftPx !== null) return draftPx + (stack ? DRAFT_PAGER_PX : 0);
  return stack ? approvalStackHeight(stack) : (calendarEventCardHeight(entry) ?? requestCardHeight(entry));
}
