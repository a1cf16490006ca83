import { createContext, use, useCallback, useSyncExternalStore } from 'react';
import type { MarkStage } from '../platform/mascot/markStage.ts';
import { markSourceId } from './markRegistry.ts';

export const MarkStageContext = createContext<MarkStage | null>(null);

/** The drawing to mirror, while the page's stage can show the mark. With `ifHeld`, only while it is held in a state. */
export function useMarkSource(markId: string | null, { ifHeld = false } = {}): string | null {
  const stage = use(MarkStageContext);
  const subscribe = useCallback(
    (listener: () => void) =>
      stage && markId !== null ? stage.subscribeMarkSource(markId, listener) : () => {},
    [stage, markId],
  );
  return useSyncExternalStore(subscribe, () =>
    markId !== null && stage?.hasMarkSource(markId) && (!ifHeld || stage.isHeld(markId))
      ? markSourceId(markId)
      : null,
  );
}
