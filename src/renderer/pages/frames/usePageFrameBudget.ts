import { use, useCallback, useEffect, useEffectEvent, useRef } from 'react';
import type { Stop } from '../../../foundation/ports/listeners.ts';
import { FrameViewportContext } from '../../platform/content-frame/frameViewport.ts';
import { createFrameBudget, type FrameTerms } from './frameBudget.ts';

/** How many WebGL contexts the browser gives one page at a time. */
const MOST_CONTEXTS = 16;
const budget = createFrameBudget(MOST_CONTEXTS);

/** `attach` takes the element that holds the frame, `attachDocument` the frame itself while there is one. */
export function usePageFrameBudget(id: string, { contexts, pinned, ...events }: FrameTerms) {
  const viewport = use(FrameViewportContext);
  const withdraw = useRef<Stop>(null);
  const onPhase = useEffectEvent(events.onPhase);
  useEffect(() => budget.setTerms(id, { contexts, pinned, onPhase }), [id, contexts, pinned]);
  const attach = useCallback(
    (element: Element | null) => {
      withdraw.current?.();
      // A large view that a row opens doesn't lie in the conversation.
      withdraw.current = element && budget.enroll(id, element, viewport?.contains(element) ? viewport : null);
    },
    [id, viewport],
  );
  const attachDocument = useCallback((frame: Element | null) => budget.attachDocument(id, frame), [id]);
  const admit = useCallback(() => budget.admit(id), [id]);
  return { attach, attachDocument, admit };
}
