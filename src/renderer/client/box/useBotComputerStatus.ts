import { useState } from 'react';
import type { BoxHostPhase } from '../../../contracts/host/boxState.ts';
import { createDelayPolicy } from '../../../foundation/timing/delay.ts';
import { useStore } from '../../platform/stores/useStoreSelector.ts';
import { useClient } from '../useClient.tsx';
import { type BotComputerStatus, type BoxStatusInput, boxStatusInputOf, boxStatusOf } from './boxStatus.ts';
import { useForeverBox } from './forever-box/useForeverBox.ts';
import { type Reach, useReach } from './reach.ts';
import { useHeldFor } from './useHeldFor.ts';

const wakingDebounce = createDelayPolicy({ name: 'bot-computer-waking', delayMs: 600 });

/** The host knows only of a sleep that it has allowed; the event stream finds any other. */
const PHASES_BY_REACH: Partial<Record<Reach, BoxHostPhase>> = {
  asleep: 'asleep',
  waking: 'waking',
  rebuilding: 'waking',
};

/** What the stores know of a Bot's computer. It stays read while the view shows. */
export function useBoxStatusInput(agentId: string): BoxStatusInput {
  const { boxHostPhase, isLineSettling } = useClient();
  const phase = useStore(boxHostPhase.snapshots);
  const isSettling = useStore(isLineSettling.box);
  // A Bot of the server has its computer in the box too.
  const reach = useReach({});
  const input = boxStatusInputOf(useForeverBox(agentId), {
    hostPhase: phase === 'away' ? phase : (PHASES_BY_REACH[reach] ?? phase),
    // A box that falls asleep drops its line first.
    isHostUnreachable: (reach === 'unreachable' && !isSettling) || reach === 'offline' || reach === 'refused',
  });
  // Reads fail while the box comes up, and are repeated once it is there.
  return input.hostPhase === 'waking' ? { ...input, isStatusUnavailable: false } : input;
}

/** A short waking that nobody asked for doesn't show. */
export function useBotComputerStatus(
  agentId: string,
  input: BoxStatusInput,
  debounce = wakingDebounce,
): BotComputerStatus {
  const held = boxStatusOf(input);
  const live = boxStatusOf({ ...input, hostPhase: input.liveHostPhase });
  const isLiveWakingHeld = useHeldFor(live === 'waking' ? agentId : null, debounce);
  const [wakingId, setWakingId] = useState<string | null>(null);
  const showsWaking = held === 'waking' && (input.isWakePending || isLiveWakingHeld || wakingId === agentId);
  const nextWakingId = showsWaking ? agentId : null;
  if (nextWakingId !== wakingId) setWakingId(nextWakingId);
  return held === 'waking' && !showsWaking ? 'asleep' : held;
}
