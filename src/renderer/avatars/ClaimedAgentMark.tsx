import { useCallback, useContext } from 'react';
import { BotMark, type BotMarkProps } from '../platform/mascot/BotMark.tsx';
import { trackMarkGaze } from '../platform/mascot/engine/pointer.ts';
import { prefersReducedMotion } from '../platform/motion/reducedMotion.ts';
import { MarkRegistryContext, markSourceId } from './markRegistry.ts';

/** A Bot's mark that moves in step with all others of that Bot, and watches the pointer over its parent element. */
export function ClaimedAgentMark({
  agentId,
  ...props
}: { agentId: string } & Omit<BotMarkProps, 'sourceId' | 'ref'>) {
  const registry = useContext(MarkRegistryContext);
  const claim = useCallback(
    (mark: HTMLSpanElement | null) => {
      if (!mark?.parentElement || !registry) return undefined;
      const release = registry.claimMark(agentId);
      const stopWatching = trackMarkGaze(mark.parentElement, (gaze) =>
        registry.commands.setMarkGaze(agentId, prefersReducedMotion() ? null : gaze),
      );
      return () => {
        stopWatching();
        release();
      };
    },
    [registry, agentId],
  );
  return <BotMark {...props} ref={claim} sourceId={markSourceId(agentId)} />;
}
