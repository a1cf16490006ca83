import { use, useCallback } from 'react';
import { realClock } from '../../foundation/clock.ts';
import { prefersReducedMotion } from '../platform/motion/reducedMotion.ts';
import { MarkStageContext } from './useMarkSource.ts';

const CELEBRATION_MS = 4000;

/** Lets a Bot's mark be happy for a moment, wherever it stands. */
export function useCelebration(): (agentId: string) => void {
  const stage = use(MarkStageContext);
  return useCallback(
    (agentId) => {
      if (!stage || prefersReducedMotion()) return;
      stage.commands.holdMarkState(agentId, 'happy');
      realClock.schedule(CELEBRATION_MS, () => stage.commands.releaseMarkState(agentId));
    },
    [stage],
  );
}
