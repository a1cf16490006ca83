import { useEffect } from 'react';
import { shownValue } from '../../../../foundation/resources/readState.ts';
import type { AgentRow } from '../../../client/roster/agentRow.ts';
import { useAgentLabel } from '../../../client/selection/useAgentLabel.ts';
import { useBotInvites } from '../../../client/sharing/botInvites.ts';
import { useClient } from '../../../client/useClient.tsx';
import { KitText } from '../../../platform/app-kit/text/KitText.tsx';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { useStore } from '../../../platform/stores/useStoreSelector.ts';
import { SharePanel, SharePanelStatus, SharePanelTitle } from '../SharePanel.tsx';
import { ShareSectionLabel } from '../ShareRow.tsx';
import { InviteList, InvitesLeft } from './InviteList.tsx';
import { InviteForm } from './InviteForm.tsx';
import { mergeInviteRows } from './inviteRows.ts';
import { text } from './messages.ts';
import { PeopleWithAccess } from './PeopleWithAccess.tsx';
import { useInviteSends } from './useInviteSends.ts';

/** Shares a Bot by address, for a user who has no team. */
export function BotShareInvites({ agent, serverId }: { agent: AgentRow; serverId: string }) {
  const say = useTranslate();
  const { botAccess } = useClient();
  const { name } = useAgentLabel(agent);
  const invites = useBotInvites(serverId);
  const state = useStore(invites.snapshots);
  const sends = useInviteSends(agent.id, invites);
  // Invites are accepted elsewhere, and nobody tells.
  useEffect(() => {
    invites.reload();
    botAccess.refresh(serverId);
    return invites.watch();
  }, [invites, botAccess, serverId]);

  const listed = shownValue(state);
  const rows = mergeInviteRows(listed?.invites ?? [], sends.sends);
  return (
    <SharePanel>
      <SharePanelTitle>{say(text.title, { name })}</SharePanelTitle>
      <InviteForm sends={sends} />
      <PeopleWithAccess serverId={serverId} />
      <section>
        <ShareSectionLabel accessory={listed?.capUsage && <InvitesLeft usage={listed.capUsage} />}>
          {say(text.invites)}
        </ShareSectionLabel>
        <InviteList {...{ rows, sends }} />
        {!listed && <SharePanelStatus status={state.status} onRetry={invites.reload} />}
      </section>
      <KitText as="p" level="label" color="secondary" role="status">
        {sends.status || say(text.explanation)}
      </KitText>
    </SharePanel>
  );
}
