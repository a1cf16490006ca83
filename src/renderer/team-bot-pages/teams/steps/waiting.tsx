import type { MessageId } from '../../../../foundation/messages/defineMessages.ts';
import { useLinkOpener } from '../../../client/links/linkOpener.ts';
import type { TeamsStepOf } from '../../../client/teams-app/step.ts';
import { useClient } from '../../../client/useClient.tsx';
import { useCopiedFlag } from '../../../platform/clipboard/useCopyStatus.ts';
import { Message } from '../../../platform/messages/Message.tsx';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import {
  AppHelpLink,
  AppLinkField,
  AppNote,
  AppNoteButton,
  AppRequestFiledNote,
  AppWaitingNote,
} from '../../workspace-app/notes.tsx';
import { StepAction } from '../../workspace-app/StepAction.tsx';
import { text } from '../messages.ts';
import { StepFace } from '../StepFace.tsx';
import { useTeamsPlace } from '../teamsPlace.ts';
import { RemoveButton, TeamList } from './installed.tsx';

/** For a page that only an admin can do something on: the user's own, or one to send to them. */
export function AdminPage({ url }: { url: string }) {
  const openLink = useLinkOpener();
  const [isCopied, copy] = useCopiedFlag();
  return useTeamsPlace().session.managerIsAdmin ? (
    <StepAction label={text.openAdminCenter} isOutside onPress={() => openLink(url)} />
  ) : (
    <StepAction label={isCopied ? text.copied : text.copyForAdmin} onPress={() => copy(url)} />
  );
}

/** The same page's address, for whoever would rather take it from here. */
export function AdminLinkField({ url }: { url: string | null }) {
  const say = useTranslate();
  const { session, canManage } = useTeamsPlace();
  if (url === null || session.managerIsAdmin || !canManage) return null;
  return <AppLinkField url={url} label={say(text.adminLink)} copyLabel={say(text.copyForAdmin)} />;
}

export function PendingAdminApproval({ step }: { step: TeamsStepOf<'pending_admin_approval'> }) {
  const say = useTranslate();
  const { teamsApp } = useClient();
  const openLink = useLinkOpener();
  const { agentName, session } = useTeamsPlace();
  const { filedAtMs, adminCenterUrl, isChecking } = step;
  const organization = step.tenant?.displayName;
  const { packageDownloadUrl } = session;
  return (
    <StepFace
      subtitle={
        organization
          ? say(text.needsAdminOf, { agentName, organization })
          : say(text.needsAdmin, { agentName })
      }
      start={!isChecking && <RemoveButton />}
      actions={
        !isChecking && (
          <>
            {adminCenterUrl !== null && <AdminPage url={adminCenterUrl} />}
            <StepAction variant="primary" label={text.checkNow} onPress={teamsApp.checkApproval} />
          </>
        )
      }
    >
      {isChecking && <AppWaitingNote>{say(text.checking)}</AppWaitingNote>}
      {filedAtMs !== null && <AppRequestFiledNote filedAtMs={filedAtMs} />}
      <AdminLinkField url={adminCenterUrl} />
      <AppNote icon="info">
        <Message id={text.canClose} components={{ 0: <AppHelpLink page="microsoft-teams-approval" /> }} />
      </AppNote>
      {packageDownloadUrl !== undefined && (
        <AppNote icon="question-circle">
          <Message
            id={text.package}
            components={{ 0: <AppNoteButton onPress={() => openLink(packageDownloadUrl)} /> }}
          />
        </AppNote>
      )}
    </StepFace>
  );
}

type Waits = TeamsStepOf<'teams_not_connected'>['reason'] | 'finishing_in_teams';

const REASONS: Record<Waits, MessageId> = {
  setting_up: text.settingUp,
  finishing_in_teams: text.finishingInTeams,
  admin_consent: text.adminConsent,
  team_owner: text.teamOwner,
  admin_policy: text.adminPolicy,
  rejected: text.rejected,
};

export function TeamsNotConnected({ step }: { step: TeamsStepOf<'teams_not_connected'> }) {
  const say = useTranslate();
  const { teamsApp } = useClient();
  const { agentName } = useTeamsPlace();
  const { reason, adminConsentUrl, teams } = step;
  // There is an address only once Teams has the app.
  const isFinishing = reason === 'setting_up' && step.teamsAppUrl !== undefined;
  const words = say(REASONS[isFinishing ? 'finishing_in_teams' : reason], { agentName });
  return (
    <StepFace
      start={<RemoveButton />}
      actions={
        <>
          {adminConsentUrl !== null && <AdminPage url={adminConsentUrl} />}
          <StepAction variant="primary" label={text.checkNow} onPress={teamsApp.refresh} />
        </>
      }
    >
      {reason === 'setting_up' ? (
        <AppWaitingNote>{words}</AppWaitingNote>
      ) : (
        <AppNote icon="warning" tone="yellow" role="status">
          {words}
        </AppNote>
      )}
      <AdminLinkField url={adminConsentUrl} />
      <TeamList teams={teams} />
    </StepFace>
  );
}
