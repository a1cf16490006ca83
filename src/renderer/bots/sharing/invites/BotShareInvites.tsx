import { type SubmitEvent, useEffect, useId, useState } from 'react';
import { shownValue } from '../../../../foundation/resources/readState.ts';
import { isEmailAddress } from '../../../../foundation/validate/emailAddress.ts';
import type { AgentRow } from '../../../client/roster/agentRow.ts';
import { useAgentLabel } from '../../../client/selection/useAgentLabel.ts';
import { useBotInvites } from '../../../client/sharing/botInvites.ts';
import { useClient } from '../../../client/useClient.tsx';
import { Button } from '../../../platform/ui-kit/buttons/Button.tsx';
import { IconButton } from '../../../platform/ui-kit/buttons/IconButton.tsx';
import { KitInput } from '../../../platform/app-kit/fields/KitInput.tsx';
import { KitText } from '../../../platform/app-kit/text/KitText.tsx';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { useStore } from '../../../platform/stores/useStoreSelector.ts';
import { SharePanel, SharePanelStatus, SharePanelTitle } from '../SharePanel.tsx';
import { ShareSectionLabel } from '../ShareRow.tsx';
import { InviteList, InvitesLeft } from './InviteList.tsx';
import { addressKeyOf, mergeInviteRows } from './inviteRows.ts';
import { text } from './messages.ts';
import { PeopleWithAccess } from './PeopleWithAccess.tsx';
import { type InviteSends, useInviteSends } from './useInviteSends.ts';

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

function InviteForm({ sends }: { sends: InviteSends }) {
  const say = useTranslate();
  const problemId = useId();
  const [typed, setTyped] = useState('');
  const [isRefused, setRefused] = useState(false);
  const email = addressKeyOf(typed);
  const isValid = isEmailAddress(email);

  const submit = (event: SubmitEvent) => {
    event.preventDefault();
    if (!isValid) return setRefused(true);
    // From here on the address has a row, which keeps it if the invite fails.
    void sends.send(email);
    setTyped('');
  };
  const copyLink = async () => {
    if (!isValid) setRefused(true);
    else if (await sends.copyLink(email)) setTyped((now) => (now === typed ? '' : now));
  };

  return (
    <form noValidate onSubmit={submit}>
      <div className="tamb-share-field">
        <KitInput
          type="email"
          aria-label={say(text.address)}
          aria-invalid={isRefused}
          aria-describedby={isRefused ? problemId : undefined}
          placeholder={say(text.address)}
          value={typed}
          onChange={(event) => {
            setTyped(event.target.value);
            setRefused(false);
          }}
        />
        <IconButton
          icon="link"
          variant="secondary"
          title={say(text.copyLink)}
          aria-label={say(text.copyLink)}
          onClick={() => void copyLink()}
        />
        <Button type="submit" variant="primary">
          {say(text.invite)}
        </Button>
      </div>
      {isRefused && (
        <KitText as="p" id={problemId} level="label" color="red" role="alert">
          {say(text.invalidEmail)}
        </KitText>
      )}
    </form>
  );
}
