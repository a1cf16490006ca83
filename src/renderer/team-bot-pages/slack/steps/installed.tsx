import { useState } from 'react';
import { useShowToast } from '../../../client/notices/Toasts.tsx';
import type { SlackStepOf } from '../../../client/slack-app/step.ts';
import { useClient } from '../../../client/useClient.tsx';
import { KitRow } from '../../../platform/app-kit/rows/KitRow.tsx';
import { KitTile } from '../../../platform/app-kit/rows/KitTile.tsx';
import { captureError } from '../../../platform/errorReports.ts';
import { Message } from '../../../platform/messages/Message.tsx';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { useStore } from '../../../platform/stores/useStoreSelector.ts';
import { SlackIcon } from '../../../platform/ui-kit/icon/brand.tsx';
import { AppNote, AppNoteButton } from '../../workspace-app/notes.tsx';
import { StepAction } from '../../workspace-app/StepAction.tsx';
import { useRemovalQuestion } from '../../workspace-app/useRemovalQuestion.ts';
import { text } from '../messages.ts';
import { Problem, StepFace, useStepPlace } from '../StepFace.tsx';
import { useWorkspaceName, WorkspaceChoice } from '../WorkspaceChoice.tsx';

export const PlaceRow = ({ name }: { name: string | null }) => {
  const say = useTranslate();
  return (
    <KitRow
      icon={
        <KitTile>
          <SlackIcon variant="brand" size={16} />
        </KitTile>
      }
      title={name ?? say(text.someWorkspace)}
      copyDir="auto"
    />
  );
};

/** `isForgetting`: for an app that can't be reached, which is only dropped here. */
function RemoveButton({ isForgetting = false }: { isForgetting?: boolean }) {
  const say = useTranslate();
  const showToast = useShowToast();
  const { slackApp } = useClient();
  const isWanted = useRemovalQuestion({ agentName: useStepPlace().model.agentName, service: 'Slack' });
  const remove = async () => {
    if (!isForgetting && !(await isWanted())) return;
    await (isForgetting ? slackApp.forget() : slackApp.disconnect()).catch((error: unknown) => {
      const action = isForgetting ? 'forget' : 'remove';
      captureError(error, { area: 'orvo-bot-slack', tags: { action } });
      const somethingWrong = say(text.somethingWrong);
      showToast(
        isForgetting
          ? { kind: 'error', text: somethingWrong }
          : { kind: 'error', text: say(text.removeFailed), description: somethingWrong },
      );
    });
  };
  return (
    <StepAction
      variant="secondary"
      destructive
      label={isForgetting ? text.forget : text.remove}
      needsLook={isForgetting}
      onPress={remove}
    />
  );
}

export function Connected({ step }: { step: SlackStepOf<'connected'> }) {
  const say = useTranslate();
  const { slackApp } = useClient();
  const { agentName } = useStepPlace().model;
  const [isMoving, setMoving] = useState(false);
  if (isMoving) return <Move onBack={() => setMoving(false)} />;
  return (
    <StepFace
      start={<RemoveButton />}
      actions={
        <>
          <StepAction label={text.move} onPress={() => setMoving(true)} />
          {step.needsManifestUpdate && (
            <StepAction variant="primary" label={text.update} onPress={slackApp.reinstall} />
          )}
        </>
      }
    >
      <PlaceRow name={step.workspaceName} />
      {step.needsManifestUpdate && (
        <AppNote icon="info" tone="yellow">
          {say(text.hasUpdate, { agentName })}
        </AppNote>
      )}
    </StepFace>
  );
}

function Move({ onBack }: { onBack(): void }) {
  const say = useTranslate();
  const { slackApp } = useClient();
  const { agentName, canConnect } = useStepPlace().model;
  const state = useStore(slackApp.installState);
  const [chosenId, setChosenId] = useState<string | null>(null);
  const workspaces = (state?.workspaces ?? []).filter(
    ({ slackTeamId }) => slackTeamId !== state?.slackTeamId,
  );
  const [only, ...others] = workspaces;
  const onlyName = useWorkspaceName(only);
  return (
    <StepFace
      subtitle={say(only ? text.moveWhere : text.noOther, { agentName })}
      start={<StepAction variant="ghost" label={text.back} onPress={onBack} />}
      actions={
        <>
          {!only && canConnect && (
            <StepAction
              variant="primary"
              label={text.connectAnother}
              isOutside
              onPress={slackApp.connectWorkspaceForMove}
            />
          )}
          {only && others.length === 0 && (
            <StepAction
              variant="primary"
              label={text.moveTo}
              values={{ workspaceName: onlyName }}
              onPress={() => slackApp.move(only.slackTeamId)}
            />
          )}
          {others.length > 0 && (
            <StepAction
              variant="primary"
              label={text.move}
              disabled={chosenId === null}
              onPress={() => chosenId !== null && slackApp.move(chosenId)}
            />
          )}
        </>
      }
    >
      {others.length > 0 && (
        <WorkspaceChoice workspaces={workspaces} chosenId={chosenId} onChoose={setChosenId} />
      )}
      {only && canConnect && (
        <AppNote icon="info">
          <Message
            id={text.notThere}
            components={{ 0: <AppNoteButton onPress={slackApp.connectWorkspaceForMove} /> }}
          />
        </AppNote>
      )}
    </StepFace>
  );
}

export function RemovedInSlack({ step: { workspaceName } }: { step: SlackStepOf<'removed_in_slack'> }) {
  const say = useTranslate();
  const { slackApp } = useClient();
  const { agentName, canConnect } = useStepPlace().model;
  const slackTeamId = useStore(slackApp.installState)?.slackTeamId;
  return (
    <StepFace
      start={<RemoveButton isForgetting />}
      actions={
        slackTeamId ? (
          <StepAction
            variant="primary"
            label={text.add}
            needsLook
            onPress={() => slackApp.install(slackTeamId)}
          />
        ) : (
          canConnect && (
            <StepAction
              variant="primary"
              label={text.connect}
              isOutside
              onPress={slackApp.connectWorkspace}
            />
          )
        )
      }
    >
      <Problem>
        {workspaceName === null
          ? say(text.removedSomewhere, { agentName })
          : say(text.removedInSlack, { agentName, workspaceName })}
      </Problem>
    </StepFace>
  );
}

export function ConnectionLost() {
  const say = useTranslate();
  const { slackApp } = useClient();
  const { agentName, canConnect } = useStepPlace().model;
  return (
    <StepFace
      start={<RemoveButton isForgetting />}
      actions={
        canConnect && (
          <StepAction variant="primary" label={text.connectAgain} isOutside onPress={slackApp.reconnect} />
        )
      }
    >
      <Problem>{say(text.connectionLost, { agentName })}</Problem>
    </StepFace>
  );
}

export function WorkspaceMismatch({ step }: { step: SlackStepOf<'workspace_mismatch'> }) {
  const say = useTranslate();
  const { slackApp } = useClient();
  const { agentName, canConnect } = useStepPlace().model;
  const arrivedName = useWorkspaceName(step.arrived);
  const workspaceName = step.workspaceName ?? say(text.someWorkspace);
  return (
    <StepFace
      start={
        <StepAction
          label={text.moveTo}
          values={{ workspaceName: arrivedName }}
          needsLook
          onPress={() => slackApp.move(step.arrived.slackTeamId)}
        />
      }
      actions={
        canConnect && (
          <StepAction variant="primary" label={text.connectAgain} isOutside onPress={slackApp.reconnect} />
        )
      }
    >
      <Problem>{say(text.mismatch, { agentName, arrivedName, workspaceName })}</Problem>
    </StepFace>
  );
}

export function RecreateRequired() {
  const say = useTranslate();
  const { slackApp } = useClient();
  const { canConnect } = useStepPlace().model;
  return (
    <StepFace
      start={<RemoveButton />}
      actions={
        canConnect && (
          <StepAction variant="primary" label={text.connect} isOutside onPress={slackApp.connectWorkspace} />
        )
      }
    >
      <Problem>{say(text.recreate)}</Problem>
    </StepFace>
  );
}
