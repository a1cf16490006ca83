import { useStoreSelector } from '../../platform/stores/useStoreSelector.ts';
import { useClient } from '../useClient.tsx';

/** Marks the element around a Bot's face while the face is still on its way there. */
export function useLandingMark(agentId: string) {
  const isFlying = useStoreSelector(
    useClient().botHandOff.snapshots,
    (flight) => flight?.agentId === agentId,
  );
  return { 'data-landing': isFlying || undefined };
}
