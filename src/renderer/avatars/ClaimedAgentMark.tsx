import { useCallback, useContext } from 'react';
import { BotMark, type BotMarkProps } from '../platform/mascot/BotMark.tsx';
import { MarkRegistryContext, markSourceId } from './markRegistry.ts';

/** A Bot's mark that moves as all others of that Bot do. */
export function ClaimedAgentMark({
  agentId,
  ...props
}: { agentId: string } & Omit<BotMarkProps, 'sourceId' | 'ref'>) {
  const registry = useContext(MarkRegistryContext);
  const claim = useCallback(
    (mark: HTMLSpanElement | null) => (mark && registry ? registry.claimMark(agentId) : undefined),
    [registry, agentId],
  );
  return <BotMark {...props} ref={claim} sourceId={markSourceId(agentId)} />;
}
