import { createDelayPolicy } from '../../../foundation/timing/delay.ts';
import { useReach } from '../../client/box/reach.ts';
import { useComputerRebuild } from '../../client/box/rebuild/useComputerRebuild.ts';
import { useHeldFor } from '../../client/box/useHeldFor.ts';
import { useClient } from '../../client/useClient.tsx';
import { useStoreSelector } from '../../platform/stores/useStoreSelector.ts';
import { SidebarRecoverState } from './StateRows.tsx';

const patience = createDelayPolicy({ name: 'sidebar-recover-offer', delayMs: 45_000 });

/** Recovery removes what was installed, so it is offered only for a box that has stayed away a while. */
export function RecoverOffer() {
  const { recover, canRecover, isRecoverPending } = useComputerRebuild();
  // Without the backend nobody knows how the box is, nor could it be recovered.
  const isUp = useStoreSelector(
    useClient().connection.snapshots,
    ({ transport, isWayUnknown }) => transport === 'connected' && !isWayUnknown,
  );
  const staysAway = useHeldFor(useReach({}) === 'unreachable' && isUp ? 'box' : null, patience);
  if (!isRecoverPending && !(staysAway && canRecover)) return null;
  return <SidebarRecoverState isRecovering={isRecoverPending} onRecover={() => void recover()} />;
}
