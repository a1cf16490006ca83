import { useState } from 'react';
import type { BoxHostPhase } from '../../contracts/host/boxState.ts';
import type { DelayPolicy } from '../../foundation/timing/delay.ts';
import { isComingUp } from '../client/box/boxStatus.ts';
import { useHeldFor } from '../client/box/useHeldFor.ts';

export interface WakeFollowInput {
  agentId: string;
  hostPhase: BoxHostPhase;
  isPreviewSleeping: boolean;
  /** The preview has given up waiting for a picture. */
  isPreviewOver: boolean;
}

/** The box is up a moment before its screen is. Until then, the preview shows it waking, and not asleep again. */
export function useWakeFollow(input: WakeFollowInput, debounce: DelayPolicy): BoxHostPhase {
  const { agentId, hostPhase, isPreviewSleeping, isPreviewOver } = input;
  const [memory, setMemory] = useState<{ agentId: string; wasOver: boolean } | null>(null);
  const own = memory?.agentId === agentId ? memory : null;
  const isUp = hostPhase === 'settled' || hostPhase === 'following';
  const follows = own !== null && isPreviewSleeping && isUp && (!isPreviewOver || own.wasOver);
  const hasWaited = useHeldFor(follows ? agentId : null, debounce);
  if (isComingUp(hostPhase)) {
    const wasOver = (own?.wasOver ?? true) && isPreviewOver;
    if (own?.wasOver !== wasOver) setMemory({ agentId, wasOver });
  } else if (memory && (!follows || hasWaited)) setMemory(null);
  return follows && !hasWaited ? 'waking' : hostPhase;
}
