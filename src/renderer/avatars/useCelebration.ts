import { use, useCallback } from 'react';
import { createDelayPolicy } from '../../foundation/timing/delay.ts';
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
      createDelayPolicy({ name: 'bot-celebration', delayMs: CELEBRATION_MS }).arm(() =>
        stage.commands.releaseMarkState(agentId),
      );
    },
    [stage],
  );
}
