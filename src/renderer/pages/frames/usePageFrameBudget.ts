import { createContext, use, useCallback, useEffect, useEffectEvent, useRef } from 'react';
import type { Stop } from '../../../foundation/ports/listeners.ts';
import { createFrameBudget, type FrameTerms } from './frameBudget.ts';

/** What the browser gives one page at a time. */
const MOST_CONTEXTS = 16;
const budget = createFrameBudget(MOST_CONTEXTS);

/** What the frames below scroll in. Without it, the window. */
const FrameViewportContext = createContext<Element | null>(null);

/** `attach` takes the place in which the frame stands, `attachDocument` the frame itself, as long as it is there. */
export function usePageFrameBudget(id: string, { contexts, pinned, ...events }: FrameTerms) {
  const viewport = use(FrameViewportContext);
  const withdraw = useRef<Stop>(null);
  const onPhase = useEffectEvent(events.onPhase);
  useEffect(() => budget.setTerms(id, { contexts, pinned, onPhase }), [id, contexts, pinned]);
  const attach = useCallback(
    (element: Element | null) => {
      withdraw.current?.();
      withdraw.current = element && budget.enroll(id, element, viewport);
    },
    [id, viewport],
  );
  const attachDocument = useCallback((frame: Element | null) => budget.attachDocument(id, frame), [id]);
  const admit = useCallback(() => budget.admit(id), [id]);
  return { attach, attachDocument, admit };
}
