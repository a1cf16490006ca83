import { useEffect } from 'react';
import { shownValueOf } from '../../../client/reads/readView.tsx';
import { useKeyedStoreRead } from '../../../client/reads/useStoreRead.ts';
import type { AgentRow } from '../../../client/roster/agentRow.ts';
import { useAgentLabel } from '../../../client/selection/useAgentLabel.ts';
import { useBotInvites } from '../../../client/sharing/botInvites.ts';
import { useClient } from '../../../client/useClient.tsx';
import { KitText } from '../../../platform/app-kit/text/KitText.tsx';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { SharePanel, SharePanelTitle } from '../SharePanel.tsx';
import { ShareSectionLabel } from '../ShareRow.tsx';
import { InviteList, InvitesLeft } from './InviteList.tsx';
import { InviteForm } from './InviteForm.tsx';
import { mergeInviteRows } from './inviteRows.ts';
import { text } from './messages.ts';
import { PeopleWithAccess } from './PeopleWithAccess.tsx';
import { useInviteSends } from './useInviteSends.ts';

const invitesRead = { name: 'bot-invites', copy: text.invitesUnread };

/** Shares a Bot by address, for a user who has no team. */
export function BotShareInvites({ agent, serverId }: { agent: AgentRow; serverId: string }) {
  const say = useTranslate();
  const { botAccess, botInvites } = useClient();
  const { name } = useAgentLabel(agent);
  const invites = useBotInvites(serverId);
  const read = useKeyedStoreRead(invitesRead, serverId, botInvites);
  const sends = useInviteSends(agent.id, invites);
  // Invites are accepted elsewhere, and nothing reports that.
  useEffect(() => {
    invites.reload();
    botAccess.refresh(serverId);
    return invites.watch();
  }, [invites, botAccess, serverId]);

  const listed = shownValueOf(read);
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
        {read.row({ value: () => null })}
      </section>
      <KitText as="p" level="label" color="secondary" role="status">
        {sends.status || say(text.explanation)}
      </KitText>
    </SharePanel>
  );
}
