import { useLinkOpener } from '../../client/links/linkOpener.ts';
import type { TeamsNotices } from '../../client/teams-app/session.ts';
import { useClient } from '../../client/useClient.tsx';
import { Message } from '../../platform/messages/Message.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { useStoreSelector } from '../../platform/stores/useStoreSelector.ts';
import { AppNote, AppNoteButton } from '../workspace-app/notes.tsx';
import { text } from './messages.ts';
import { useOrganization, useTeamsPlace } from './teamsPlace.ts';

/** What the last change has left to be done by hand. */
export function LeftToDo() {
  const { disconnectNotice, removalNotice } = useTeamsPlace().session;
  return (
    <>
      {disconnectNotice && <StillThere notice={disconnectNotice} />}
      {removalNotice && <RemovalWaits notice={removalNotice} />}
    </>
  );
}

function StillThere({ notice }: { notice: NonNullable<TeamsNotices['disconnectNotice']> }) {
  const say = useTranslate();
  const organization = useOrganization(notice.tenant);
  const ids = notice.stillInstalledAgentIds;
  const name = useStoreSelector(
    useClient().roster.snapshots,
    ({ agentsById }) => agentsById.get(ids[0] ?? '')?.name,
  );
  return (
    <AppNote icon="info" tone="yellow" role="status">
      {say(text.stillThere, { count: ids.length, name: name?.trim() || say(text.someBot), organization })}
    </AppNote>
  );
}

function RemovalWaits({ notice }: { notice: NonNullable<TeamsNotices['removalNotice']> }) {
  const openLink = useLinkOpener();
  const { agentName } = useTeamsPlace();
  const organization = useOrganization(notice.tenant);
  const url = notice.teamsAdminCenterUrl ?? adminCenterPage(notice.catalogAppId);
  return (
    <AppNote icon="info" tone="yellow" role="status">
      <Message
        id={text.removalWaits}
        values={{ agentName, organization, host: new URL(url).hostname }}
        components={{ 0: <AppNoteButton onPress={() => openLink(url)} /> }}
      />
    </AppNote>
  );
}

const adminCenterPage = (catalogAppId: string | null) =>
  `https://admin.teams.microsoft.com/policies/manage-apps${catalogAppId ? `/${encodeURIComponent(catalogAppId)}` : ''}`;

/** Whose Microsoft account the Bot goes by, and the way to end that. */
export function AccountLine() {
  const { teamsApp } = useClient();
  const { disconnectableTenant: tenant } = useTeamsPlace().session;
  const organization = useOrganization(tenant);
  if (!tenant) return null;
  const { accountEmail: email, tenantId } = tenant;
  return (
    <AppNote icon="person">
      <Message
        id={email ? text.connectedAs : text.connectedTo}
        values={{ organization, ...(email && { email }) }}
        components={{ 0: <AppNoteButton onPress={() => teamsApp.disconnect(tenantId)} /> }}
      />
    </AppNote>
  );
}
