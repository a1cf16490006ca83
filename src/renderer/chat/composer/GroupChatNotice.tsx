import { useEffect, useState } from 'react';
import { useClient } from '../../client/useClient.tsx';
import { KitNotice } from '../../platform/app-kit/banner/KitNotice.tsx';
import { Button } from '../../platform/ui-kit/buttons/Button.tsx';
import { reportOutcome } from '../../platform/errorReports.ts';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { useStore, useStoreSelector } from '../../platform/stores/useStoreSelector.ts';
import { composerRegistryOf } from './composerRegistry.ts';
import { text } from './messages.ts';

/** An experiment's advice against group chats. Mount it for the group on screen, with the group's id as its key. */
export function GroupChatNotice({ groupId }: { groupId: string }) {
  const say = useTranslate();
  const client = useClient();
  const { experiments, dismissedAgents, desktop, roster, selection } = client;
  const policy = useStoreSelector(experiments.snapshots, (known) => known?.groupChatDiscouragementPolicy);
  const dismissedIds = useStore(dismissedAgents.snapshots);
  const [wasShownBefore] = useState(composerRegistryOf(client).hasShownGroupNotice);
  const isReady = policy !== undefined && dismissedIds !== null;
  const isShown = isReady && policy !== 'control' && !dismissedIds.includes(groupId);

  // The control group counts as exposed too.
  useEffect(() => {
    if (isReady) reportOutcome('experiments', desktop.logGroupChatDiscouragementExperimentExposure());
  }, [isReady, desktop]);
  useEffect(() => {
    if (isShown) composerRegistryOf(client).hasShownGroupNotice = true;
  }, [isShown, client]);
  if (!isShown) return null;

  const memberId = roster.agentNow(groupId)?.memberIds[0];
  return (
    <KitNotice
      role="none"
      title={say(text.groupNoticeTitle)}
      body={wasShownBefore ? undefined : say(text.groupNoticeBody)}
      actions={
        memberId && (
          <Button size="sm" variant="secondary" onClick={() => selection.select(memberId)}>
            {say(text.groupNoticeAction)}
          </Button>
        )
      }
      dismiss={{ kind: 'close', label: say(text.close) }}
      onDismiss={() => dismissedAgents.dismiss(groupId)}
    />
  );
}
