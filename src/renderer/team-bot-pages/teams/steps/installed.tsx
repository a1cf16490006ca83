import { useId } from 'react';
import type { TeamsInstalledTeam } from '../../../../contracts/host/teamsApp.ts';
import { useLinkOpener } from '../../../client/links/linkOpener.ts';
import type {
  TeamsInstalledStep,
  TeamsStepOf,
  TeamsUpdatePendingStep,
} from '../../../client/teams-app/step.ts';
import { useClient } from '../../../client/useClient.tsx';
import { KitRow } from '../../../platform/app-kit/rows/KitRow.tsx';
import { KitText } from '../../../platform/app-kit/text/KitText.tsx';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { Button } from '../../../platform/ui-kit/buttons/Button.tsx';
import { AppNote } from '../../workspace-app/notes.tsx';
import { StepAction } from '../../workspace-app/StepAction.tsx';
import { useRemovalQuestion } from '../../workspace-app/useRemovalQuestion.ts';
import { text } from '../messages.ts';
import { Problem, StepFace } from '../StepFace.tsx';
import '../teamsApp.css';
import { useOrganization, useTeamsPlace } from '../teamsPlace.ts';

/** `isInUse`: people write to the Bot there already. */
export function RemoveButton({ isInUse = false }: { isInUse?: boolean }) {
  const say = useTranslate();
  const { teamsApp } = useClient();
  const isWanted = useRemovalQuestion({ agentName: useTeamsPlace().agentName, service: say(text.service) });
  const remove = async () => {
    if (!isInUse || (await isWanted())) await teamsApp.uninstall();
  };
  return <StepAction variant="secondary" destructive label={text.remove} onPress={remove} />;
}

/** The teams that have the Bot, and those whose owner has yet to add it. */
export function TeamList({ teams }: { teams: readonly TeamsInstalledTeam[] }) {
  const say = useTranslate();
  const headingId = useId();
  const openLink = useLinkOpener();
  const { agentName, session } = useTeamsPlace();
  if (teams.length === 0) return null;
  return (
    <section aria-labelledby={headingId} className="tamb-teams-list">
      <KitText as="h3" id={headingId} level="label" color="tertiary">
        {say(text.teams, { agentName })}
      </KitText>
      {teams.map(({ teamId, displayName: teamName, installedAtMs, rscGranted }) => {
        const isWaiting = installedAtMs === 0;
        const link = session.pendingOwnerInstalls?.find((one) => one.teamId === teamId)?.deepLink;
        const waits = isWaiting && say(text.ownerHasToAdd, { agentName, teamName });
        return (
          <KitRow
            key={teamId}
            title={teamName}
            detail={waits || (!rscGranted && say(text.lacksPermissions, { agentName }))}
            isTrailingPinned
            trailing={
              isWaiting &&
              link && (
                <Button
                  size="sm"
                  variant="ghost"
                  trailingIcon="link-external"
                  aria-label={say(text.ownerAddsIn, { agentName, teamName })}
                  onClick={() => openLink(link)}
                >
                  {say(text.ownerAdds)}
                </Button>
              )
            }
          />
        );
      })}
    </section>
  );
}

export function Installed({ step }: { step: TeamsInstalledStep | TeamsUpdatePendingStep }) {
  const say = useTranslate();
  const { teamsApp } = useClient();
  const openLink = useLinkOpener();
  const { agentName } = useTeamsPlace();
  const { tenant, installedTeams, warning, teamsAppUrl, teamsHomeUrl } = step;
  const { needsDefinitionUpdate, isUpdateWaitingOnAdmin, isNewAppVersion, isReadyToAdd, suggestsAddToTeam } =
    step.kind === 'installed' ? step : { needsDefinitionUpdate: true };
  const organization = tenant?.displayName;
  const hasTeamToFind = isReadyToAdd || suggestsAddToTeam;
  const canUpdate = needsDefinitionUpdate && !isUpdateWaitingOnAdmin;
  const url = teamsAppUrl ?? teamsHomeUrl;
  return (
    <StepFace
      subtitle={
        hasTeamToFind
          ? say(isReadyToAdd ? text.readyToAdd : text.suggestAddToTeam, { agentName })
          : organization
            ? say(text.answersIn, { agentName, organization })
            : say(text.answers, { agentName })
      }
      start={<RemoveButton isInUse />}
      openAction={
        url && (
          <StepAction
            variant={hasTeamToFind && !canUpdate ? 'primary' : 'secondary'}
            label={hasTeamToFind ? text.addInTeams : text.openInTeams}
            isOutside
            onPress={() => openLink(url)}
          />
        )
      }
      actions={canUpdate && <StepAction variant="primary" label={text.update} onPress={teamsApp.reinstall} />}
    >
      {isUpdateWaitingOnAdmin && (
        <AppNote icon="clock" tone="yellow" role="status">
          {say(text.updateWaits, { agentName })}
        </AppNote>
      )}
      {canUpdate && (
        <AppNote icon="info" tone="yellow">
          {say(isNewAppVersion ? text.hasNewProfile : text.hasUpdate, { agentName })}
        </AppNote>
      )}
      {warning && (
        <AppNote icon="warning" tone="yellow">
          {say(text.microsoftSays, { warning })}
        </AppNote>
      )}
      <TeamList teams={installedTeams} />
    </StepFace>
  );
}

export function RemovedInTeams({ step: { tenant } }: { step: TeamsStepOf<'removed_in_teams'> }) {
  const say = useTranslate();
  const { teamsApp } = useClient();
  const { agentName } = useTeamsPlace();
  const organization = useOrganization(tenant);
  return (
    <StepFace actions={<StepAction variant="primary" label={text.addAgain} onPress={teamsApp.install} />}>
      <Problem>{say(text.removedFrom, { agentName, organization })}</Problem>
    </StepFace>
  );
}
