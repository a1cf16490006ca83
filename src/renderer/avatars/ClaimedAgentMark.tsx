import { useCallback, useContext } from 'react';
import { BotMark, type BotMarkProps } from '../platform/mascot/BotMark.tsx';
import { trackMarkGaze } from '../platform/mascot/engine/pointer.ts';
import { prefersReducedMotion } from '../platform/motion/reducedMotion.ts';
import { MarkRegistryContext, markSourceId } from './markRegistry.ts';

/** A Bot's mark that moves as all others of that Bot do, and watches the pointer over what it stands in. */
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
