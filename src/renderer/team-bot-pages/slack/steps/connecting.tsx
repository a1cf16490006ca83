import { useState } from 'react';
import type { SlackApprovalDenied, SlackWorkspace } from '../../../../contracts/host/slackApp.ts';
import { useLinkOpener } from '../../../client/links/linkOpener.ts';
import type { SlackStepOf } from '../../../client/slack-app/step.ts';
import { useClient } from '../../../client/useClient.tsx';
import { dateText } from '../../../platform/messages/dateTexts.ts';
import { useTexts, useTranslate } from '../../../platform/messages/useTranslate.ts';
import { AppNote, AppWaitingNote } from '../../workspace-app/notes.tsx';
import { StepAction } from '../../workspace-app/StepAction.tsx';
import { connectFailureText } from '../stepTexts.ts';
import { text } from '../messages.ts';
import { NotNow, Problem, StepFace, useStepPlace } from '../StepFace.tsx';
import { useWorkspaceName, WorkspaceChoice } from '../WorkspaceChoice.tsx';

function DenialNote({ denial }: { denial: SlackApprovalDenied | undefined }) {
  const { say, locale } = useTexts();
  if (!denial) return null;
  const { workspaceName } = denial;
  const date = dateText(denial.deniedAtMs, 'date', locale);
  return (
    <AppNote icon="warning" tone="yellow" role="status">
      {workspaceName === null ? say(text.denied, { date }) : say(text.deniedIn, { workspaceName, date })}
    </AppNote>
  );
}

export function NotConnected({ step }: { step: SlackStepOf<'not_connected'> }) {
  const say = useTranslate();
  const { slackApp } = useClient();
  const { agentName, canConnect } = useStepPlace().model;
  return (
    <StepFace
      start={<NotNow />}
      actions={
        canConnect && (
          <StepAction variant="primary" label={text.connect} isOutside onPress={slackApp.connectWorkspace} />
        )
      }
    >
      <DenialNote denial={step.latestDenial} />
      {step.timedOut && (
        <AppNote icon="warning" tone="yellow" role="status">
          {say(text.timedOut)}
        </AppNote>
      )}
      <AppNote icon="info">{say(canConnect ? text.browserOpens : text.ownerConnects, { agentName })}</AppNote>
    </StepFace>
  );
}

const AnotherWorkspace = () => {
  const { slackApp } = useClient();
  return useStepPlace().model.canConnect ? (
    <StepAction variant="ghost" label={text.anotherWorkspace} onPress={slackApp.connectWorkspace} />
  ) : (
    <NotNow />
  );
};

export function Ready({ step: { workspace, latestDenial } }: { step: SlackStepOf<'ready'> }) {
  const { slackApp } = useClient();
  return (
    <StepFace
      start={<AnotherWorkspace />}
      actions={
        <StepAction
          variant="primary"
          label={text.addTo}
          values={{ workspaceName: useWorkspaceName(workspace) }}
          needsLook
          onPress={() => slackApp.install(workspace.slackTeamId)}
        />
      }
    >
      <DenialNote denial={latestDenial} />
    </StepFace>
  );
}

export function ChooseWorkspace({ step }: { step: SlackStepOf<'choose_workspace'> }) {
  const { slackApp } = useClient();
  const [latest] = step.workspaces.toSorted((a, b) => b.managerAuthUpdatedAtMs - a.managerAuthUpdatedAtMs);
  const [chosenId, setChosenId] = useState(latest?.slackTeamId ?? null);
  const chosen = step.workspaces.find(({ slackTeamId }: SlackWorkspace) => slackTeamId === chosenId);
  return (
    <StepFace
      start={<AnotherWorkspace />}
      actions={
        <StepAction
          variant="primary"
          label={text.add}
          disabled={!chosen}
          needsLook
          onPress={() => chosen && slackApp.install(chosen.slackTeamId)}
        />
      }
    >
      <DenialNote denial={step.latestDenial} />
      <WorkspaceChoice workspaces={step.workspaces} chosenId={chosenId} onChoose={setChosenId} />
    </StepFace>
  );
}

export function AwaitingWorkspace({ step }: { step: SlackStepOf<'awaiting_workspace'> }) {
  const say = useTranslate();
  const { slackApp } = useClient();
  const openLink = useLinkOpener();
  return (
    <StepFace
      start={<StepAction variant="ghost" label={text.cancel} onPress={slackApp.cancelConnect} />}
      actions={<StepAction label={text.openAgain} isOutside onPress={() => openLink(step.consentUrl)} />}
    >
      <AppWaitingNote>{say(text.finishInBrowser)}</AppWaitingNote>
    </StepFace>
  );
}

const ConnectAgain = () => {
  const { slackApp } = useClient();
  return <StepAction variant="primary" label={text.connectAgain} isOutside onPress={slackApp.reconnect} />;
};

export function ConnectFailed({ step }: { step: SlackStepOf<'connect_failed'> }) {
  const say = useTranslate();
  const { model, isAddFlow } = useStepPlace();
  return (
    <StepFace start={<NotNow />} actions={<ConnectAgain />}>
      <Problem>{connectFailureText(say, step.failure, { agentName: model.agentName, isAddFlow })}</Problem>
    </StepFace>
  );
}

export function ReconnectRequired({ step }: { step: SlackStepOf<'reconnect_required'> }) {
  const say = useTranslate();
  const { agentName, canConnect } = useStepPlace().model;
  return (
    <StepFace start={<NotNow />} actions={<ConnectAgain />}>
      <AppNote icon="warning" tone="yellow" role="status">
        {say(step.reason === 'insufficient_scopes' ? text.reconnectScopes : text.reconnect)}
      </AppNote>
      {!canConnect && <AppNote icon="info">{say(text.reconnectByOwner, { agentName })}</AppNote>}
    </StepFace>
  );
}
