import { useEffect, useRef, useState } from 'react';
import { createDelayPolicy } from '../../../foundation/timing/delay.ts';
import { useClient } from '../../client/useClient.tsx';
import { type DiscoveryResult, discoverTailnet } from './discoverTailnet.ts';

export interface FoundTailnet {
  magicDnsSuffix: string;
  tailnetName?: string;
}

const asking = createDelayPolicy({ name: 'tailnet-discovery', delayMs: 3000 });
const untilNext = () => new Promise<void>((resolve) => void asking.arm(resolve));

/** Finds the tailnet of a team. A second start replaces the first. */
export function useTeamTailnetDiscovery(teamId: number | undefined, onFound: (found: FoundTailnet) => void) {
  const { teamTailnets, desktop } = useClient();
  const [phase, setPhase] = useState<'idle' | 'signing_in' | 'failed'>('idle');
  const generation = useRef(0);
  useEffect(
    () => () => {
      generation.current++;
    },
    [],
  );

  async function start() {
    if (teamId === undefined) return;
    const own = ++generation.current;
    const isCurrent = () => generation.current === own;
    setPhase('signing_in');
    const result = await discoverTailnet({
      discover: () => teamTailnets.discover(teamId),
      open: (url) => desktop.openExternal({ url }),
      isCurrent,
      wait: untilNext,
    }).catch((): DiscoveryResult => ({ kind: 'failed' }));
    if (!isCurrent() || result.kind === 'cancelled') return;
    if (result.kind === 'found') onFound(result);
    setPhase(result.kind === 'found' ? 'idle' : 'failed');
  }
  return { start, phase };
}
