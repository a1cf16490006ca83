import { createDelayPolicy } from '../../../foundation/timing/delay.ts';
import { useReach } from '../../client/box/reach.ts';
import { useComputerRebuild } from '../../client/box/rebuild/useComputerRebuild.ts';
import { useHeldFor } from '../../client/box/useHeldFor.ts';
import { useClient } from '../../client/useClient.tsx';
import { KitButton } from '../../platform/app-kit/buttons/buttons.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { useStoreSelector } from '../../platform/stores/useStoreSelector.ts';
import { recoverMessages } from './messages.ts';
import './stateRows.css';

const patience = createDelayPolicy({ name: 'sidebar-recover-offer', delayMs: 45_000 });

/** Recovery removes what was installed, so it is offered only for a box that has stayed away a while. */
export function RecoverOffer() {
  const { recover, canRecover, isRecoverPending } = useComputerRebuild();
  const isUp = useStoreSelector(
    useClient().connection.snapshots,
    ({ transport }) => transport === 'connected',
  );
  const staysAway = useHeldFor(useReach({}) === 'unreachable' && isUp ? 'box' : null, patience);
  if (!isRecoverPending && !(staysAway && canRecover)) return null;
  return <SidebarRecoverState isRecovering={isRecoverPending} onRecover={() => void recover()} />;
}

export function SidebarRecoverState({
  isRecovering,
  onRecover,
}: {
  isRecovering: boolean;
  onRecover(): void;
}) {
  const say = useTranslate();
  return (
    <div className="tamb-agents-state tamb-agents-state--recover">
      <span className="tamb-agents-state__body">{say(recoverMessages.detail)}</span>
      <div className="tamb-agents-state__actions">
        <KitButton
          size="sm"
          variant="secondary"
          className="tamb-agents-state__recover"
          disabled={isRecovering}
          onClick={onRecover}
        >
          {say(isRecovering ? recoverMessages.recovering : recoverMessages.recover)}
        </KitButton>
      </div>
    </div>
  );
}
