import type { MessageId } from '../../../../foundation/messages/defineMessages.ts';
import type {
  TeamsConnectStep,
  TeamsFailedStep,
  TeamsFailureCode,
  TeamsStepOf,
} from '../../../client/teams-app/step.ts';
import { useClient } from '../../../client/useClient.tsx';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { AppWaitingNote } from '../../workspace-app/notes.tsx';
import { StepAction } from '../../workspace-app/StepAction.tsx';
import { text } from '../messages.ts';
import { NotNow, Problem, StepFace } from '../StepFace.tsx';
import { useOrganization, useTeamsPlace } from '../teamsPlace.ts';
import { AdminLinkField, AdminPage } from './waiting.tsx';

const BUSY_TEXTS: Partial<Record<TeamsConnectStep['kind'], MessageId>> = {
  installing: text.installing,
  updating: text.updating,
  removing: text.removing,
  disconnecting: text.disconnecting,
};

export function Busy({ step: { kind } }: { step: TeamsConnectStep }) {
  const say = useTranslate();
  const { agentName } = useTeamsPlace();
  return (
    <StepFace subtitle={kind === 'installing' && say(text.willAnswer, { agentName })}>
      <AppWaitingNote>{say(BUSY_TEXTS[kind] ?? text.loading, { agentName })}</AppWaitingNote>
    </StepFace>
  );
}

const UNAVAILABLE = {
  not_published: text.notPublished,
  unsupported_harness: text.unsupported,
  provisioner_unavailable: text.notNow,
  server_not_ready: text.serverNotReady,
} as const;

export function Unavailable({ step: { reason } }: { step: TeamsStepOf<'unavailable'> }) {
  const say = useTranslate();
  return <StepFace subtitle={say(UNAVAILABLE[reason], { agentName: useTeamsPlace().agentName })} />;
}

const FAILURES: Record<TeamsFailureCode, MessageId> = {
  'orvo-bot-teams/authorization-declined': text.declined,
  'orvo-bot-teams/authorization-incomplete': text.incomplete,
  'orvo-bot-teams/admin-approval-required': text.needsConsent,
  'orvo-bot-teams/grant-conflict': text.conflict,
  'orvo-bot-teams/rejected': text.adminRefused,
  'orvo-bot-teams/submit-blocked': text.submitBlocked,
  'orvo-bot-teams/load-failed': text.loadFailed,
  'orvo-bot-teams/connect-failed': text.connectFailed,
  'orvo-bot-teams/install-failed': text.installFailed,
  'orvo-bot-teams/reinstall-failed': text.updateFailed,
  'orvo-bot-teams/uninstall-failed': text.removeFailed,
  'orvo-bot-teams/disconnect-failed': text.disconnectFailed,
};

function failureTextOf({ code, refusal }: TeamsFailedStep): MessageId {
  // An admin can only have been refused by the organization, or by somebody above them.
  if (refusal?.result === 'access_denied' && refusal.adminScopes) return text.declinedAdmin;
  if (refusal?.result === 'consent_required' && refusal.adminConsentUrl !== null) return text.needsConsentAt;
  return FAILURES[code];
}

export function Failed({ step }: { step: TeamsFailedStep }) {
  const say = useTranslate();
  const { teamsApp } = useClient();
  const { agentName, session } = useTeamsPlace();
  const organization = useOrganization(session.disconnectableTenant);
  const { note, refusal } = step;
  const isForAdmin = refusal?.result === 'consent_required';
  const isRejected = step.code === 'orvo-bot-teams/rejected';
  return (
    <StepFace
      start={<NotNow />}
      actions={
        <>
          {isForAdmin && refusal.adminConsentUrl !== null && <AdminPage url={refusal.adminConsentUrl} />}
          <StepAction
            variant="primary"
            label={text.tryAgain}
            needsLook={isRejected}
            onPress={teamsApp.retry}
          />
        </>
      }
    >
      <Problem advice={(isForAdmin || isRejected) && say(text.askAdmin, { agentName })}>
        {say(failureTextOf(step), { agentName, organization })} {note && say(text.adminSays, { note })}
      </Problem>
      {isForAdmin && <AdminLinkField url={refusal.adminConsentUrl} />}
    </StepFace>
  );
}
