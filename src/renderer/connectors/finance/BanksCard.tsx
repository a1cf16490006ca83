import { useEffect } from 'react';
import { shownValue } from '../../../foundation/resources/readState.ts';
import { useClient } from '../../client/useClient.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { useStore } from '../../platform/stores/useStoreSelector.ts';
import { Button } from '../../platform/ui-kit/buttons/Button.tsx';
import { ConnectorCardFace, type ConnectorCardFaceProps } from '../chat-card/ConnectorCardFace.tsx';
import { text } from './messages.ts';

interface BanksCardProps {
  face: Pick<ConnectorCardFaceProps, 'name' | 'icon' | 'provenance'>;
  /** What the Bot wants it for. */
  reason: string;
  isReadOnly: boolean;
  onLink(): void;
}

/** The plugin alone reaches no bank: only one that is linked counts as connected. */
export function BanksCard({ face, reason, isReadOnly, onLink }: BanksCardProps) {
  const say = useTranslate();
  const { banks } = useClient();
  useEffect(() => void banks.load(), [banks]);
  const link = useStore(banks.link);
  const overview = useStore(banks.snapshots);
  const linked = shownValue(overview)?.connections ?? [];
  if (overview.status === 'loading' && !overview.previous)
    return <ConnectorCardFace {...face} subtitle={reason} isPending />;
  if (linked.length > 0) {
    const names = linked.flatMap(({ institutionName }) => institutionName ?? []).join(', ');
    return <ConnectorCardFace {...face} isConnected subtitle={names || reason} />;
  }
  const isWaiting = link.status === 'waiting';
  return (
    <ConnectorCardFace
      {...face}
      subtitle={
        isWaiting
          ? say(text.linking)
          : link.status === 'failed'
            ? (link.detail ?? say(text.startFailed))
            : reason
      }
      actions={
        !isReadOnly && (
          <Button
            variant={isWaiting ? 'secondary' : 'primary'}
            isPending={link.status === 'opening'}
            onClick={() => onLink()}
          >
            {say(isWaiting ? text.openAgain : text.linkFirst)}
          </Button>
        )
      }
    />
  );
}
