import { type RefCallback, useLayoutEffect, useRef, useState } from 'react';
import type { TranscriptEntry } from '../../../../card-formats/transcriptEntry.ts';
import { createDebouncePolicy } from '../../../../foundation/timing/debounce.ts';
import { agentExchangeOf } from '../../rows/agentComms.ts';
import { useTranscriptInteractions } from '../pieces/TranscriptInteractions.tsx';

const scrollRest = createDebouncePolicy({ name: 'exchange-prefetch', delayMs: 400 });

/** Prefetches whenever scrolling rests. Returns what stops that. */
function armPrefetch(page: Document, prefetch: (signal: AbortSignal) => void): () => void {
  let running: AbortController | undefined;
  const schedule = scrollRest.wrap(() => {
    running = new AbortController();
    prefetch(running.signal);
  });
  const restart = () => {
    running?.abort();
    schedule();
  };
  page.addEventListener('scroll', restart, { capture: true, passive: true });
  schedule();
  return () => {
    page.removeEventListener('scroll', restart, { capture: true });
    schedule.dispose();
    running?.abort();
  };
}

function prefetchWhileInView(element: Element, prefetch: (signal: AbortSignal) => void): () => void {
  let disarm: (() => void) | undefined;
  const observer = new IntersectionObserver((observations) => {
    if (observations.at(-1)?.isIntersecting) {
      disarm ??= armPrefetch(element.ownerDocument, prefetch);
      return;
    }
    disarm?.();
    disarm = undefined;
  });
  observer.observe(element);
  return () => {
    observer.disconnect();
    disarm?.();
  };
}

/** For a chip that opens an exchange: loads that while the reader rests on the chip's row. */
export function useExchangePrefetchRef(
  peerId: string,
  entries?: readonly TranscriptEntry[],
): RefCallback<HTMLElement> {
  const { prefetchAgentExchange } = useTranscriptInteractions();
  const prefetch = useRef<(signal: AbortSignal) => void>(null);
  useLayoutEffect(() => {
    prefetch.current = (signal) => {
      const newest = entries?.findLast((entry) => agentExchangeOf(entry)?.peer.id === peerId);
      prefetchAgentExchange?.(peerId, newest && { entryId: newest.id }, signal);
    };
  });
  const [attach] = useState(
    (): RefCallback<HTMLElement> => (element) =>
      element ? prefetchWhileInView(element, (signal) => prefetch.current?.(signal)) : undefined,
  );
  return attach;
}
