import { useStore } from '../../platform/stores/useStoreSelector.ts';
import { useClient } from '../useClient.tsx';
import { cardKeyOf, type NotificationsCardInput } from './notificationsCardLatch.ts';

/** Whether the user has put this very card away, and the way to do so. */
export function useNotificationsEnableCardHold(input: NotificationsCardInput | null) {
  const { notificationsCardLatch } = useClient();
  const latch = useStore(notificationsCardLatch.snapshots);
  return {
    isHeld: input !== null && latch.kind === 'held' && latch.cardKey === cardKeyOf(input),
    hold() {
      if (input) notificationsCardLatch.hold(input);
    },
  };
}
