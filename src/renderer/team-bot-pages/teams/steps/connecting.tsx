import { useId } from 'react';
import { useLinkOpener } from '../../../client/links/linkOpener.ts';
import type { TeamsStepOf } from '../../../client/teams-app/step.ts';
import { useClient } from '../../../client/useClient.tsx';
import { KitRow } from '../../../platform/app-kit/rows/KitRow.tsx';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { Icon } from '../../../platform/ui-kit/icon/Icon.tsx';
import { type TeamsConnectBlock, teamsConnectBlockOf } from '../../app-rows/rowStates.ts';
import { AppNote, AppWaitingNote } from '../../workspace-app/notes.tsx';
import { StepAction } from '../../workspace-app/StepAction.tsx';
import { text } from '../messages.ts';
import { NotNow, StepFace } from '../StepFace.tsx';
import '../teamsApp.css';
import { useOrganization, useTeamsPlace } from '../teamsPlace.ts';

export function NotConnected() {
  const say = useTranslate();
  const { teamsApp } = useClient();
  const { agentName, session } = useTeamsPlace();
  const block = teamsConnectBlockOf(session);
  if (block) return <HeldBack block={block} />;
  return (
    <StepFace
      subtitle={say(text.willAnswer, { agentName })}
      start={<NotNow />}
      actions={<StepAction variant="primary" label={text.add} onPress={teamsApp.install} />}
    >
      <AppNote icon="info">{say(text.mayHaveToAgree)}</AppNote>
    </StepFace>
  );
}

const HELD_BACK = {
  awaiting_admin: text.enableByAdmin,
  reconnect_required: text.reconnectByAdmin,
  unknown: text.enableUnknown,
} as const;

/** Teams first has to be enabled for the whole team. Only its admins get the page for that. */
function HeldBack({ block }: { block: TeamsConnectBlock }) {
  const say = useTranslate();
  const openLink = useLinkOpener();
  const noteId = useId();
  const { session, teamName: team } = useTeamsPlace();
  const url = session.teamEnablement?.adminPageUrl ?? null;
  const isReconnect = block === 'reconnect_required';
  const note = isReconnect ? text.reconnectWhy : text.mayHaveToAgree;
  return (
    <StepFace
      subtitle={url !== null && say(text.enableHow)}
      start={<NotNow />}
      actions={
        <StepAction
          variant="primary"
          label={isReconnect ? text.reconnectTeams : text.enable}
          isOutside
          disabled={url === null}
          aria-describedby={noteId}
          onPress={() => url !== null && openLink(url)}
        />
      }
    >
      <AppNote icon="info">
        <span id={noteId}>{url === null ? say(HELD_BACK[block], { team }) : say(note)}</span>
      </AppNote>
    </StepFace>
  );
}

export function AskAdminRole() {
  const say = useTranslate();
  const { teamsApp } = useClient();
  const { agentName } = useTeamsPlace();
  const connectAs = (isAdmin: boolean) => () => teamsApp.connectAccount({ isAdmin });
  return (
    <StepFace
      subtitle={say(text.adminQuestion)}
      start={<StepAction variant="ghost" label={text.cancel} onPress={teamsApp.cancelConnect} />}
      actions={
        <>
          <StepAction label={text.isAdmin} isOutside onPress={connectAs(true)} />
          <StepAction variant="primary" label={text.isNoAdmin} isOutside onPress={connectAs(false)} />
        </>
      }
    >
      <AppNote icon="question-circle">{say(text.adminWhy, { agentName })}</AppNote>
      <AppNote icon="info">{say(text.browserOpens)}</AppNote>
    </StepFace>
  );
}

export function Connecting({ step: { consentUrl } }: { step: TeamsStepOf<'connecting'> }) {
  const say = useTranslate();
  const { teamsApp } = useClient();
  const openLink = useLinkOpener();
  const { agentName } = useTeamsPlace();
  return (
    <StepFace
      subtitle={say(text.willAnswer, { agentName })}
      start={<StepAction variant="ghost" label={text.cancel} onPress={teamsApp.cancelConnect} />}
      actions={
        consentUrl !== null && (
          <StepAction label={text.openAgain} isOutside onPress={() => openLink(consentUrl)} />
        )
      }
    >
      <AppWaitingNote>{say(text.finishInBrowser)}</AppWaitingNote>
    </StepFace>
  );
}

const AnotherAccount = () => {
  const { teamsApp } = useClient();
  return <StepAction variant="ghost" label={text.anotherAccount} onPress={teamsApp.chooseAnotherAccount} />;
};

export function ChooseTenant({ step: { tenants } }: { step: TeamsStepOf<'choose_tenant'> }) {
  const say = useTranslate();
  const { teamsApp } = useClient();
  const { agentName } = useTeamsPlace();
  return (
    <StepFace subtitle={say(text.chooseOrganization, { agentName })} start={<AnotherAccount />}>
      <div role="group" aria-label={say(text.organizations)} className="tamb-teams-tenants">
        {tenants.map(({ tenantId, displayName, accountEmail }) => (
          <KitRow
            key={tenantId}
            isListed
            title={displayName ?? say(text.someOrganization)}
            detail={accountEmail && <bdi dir="ltr">{accountEmail}</bdi>}
            trailing={<Icon name="chevron-right" size="sm" />}
            onOpen={() => void teamsApp.chooseTenant(tenantId)}
          />
        ))}
      </div>
    </StepFace>
  );
}

export function ReviewAccount({ step: { account, tenant } }: { step: TeamsStepOf<'review_account'> }) {
  const say = useTranslate();
  const { teamsApp } = useClient();
  const { agentName } = useTeamsPlace();
  const organization = useOrganization(tenant);
  return (
    <StepFace
      subtitle={say(text.reviewAccount, { agentName })}
      start={<AnotherAccount />}
      actions={
        <StepAction
          variant="primary"
          label={text.addTo}
          values={{ organization }}
          onPress={teamsApp.confirmAccount}
        />
      }
    >
      <KitRow
        icon={<Icon name="person" />}
        title={account.username ?? say(text.someAccount)}
        detail={tenant?.displayName?.trim()}
        copyDir="auto"
      />
    </StepFace>
  );
}
