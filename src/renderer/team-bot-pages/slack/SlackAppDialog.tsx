import { useEffect, useState } from 'react';
import { listenToReturns } from '../../../foundation/page/documentActivity.ts';
import { useAgentRow } from '../../client/roster/useAgentRow.ts';
import type { SlackConnectStep } from '../../client/slack-app/step.ts';
import { useClient } from '../../client/useClient.tsx';
import { useStore } from '../../platform/stores/useStoreSelector.ts';
import type { TeamBotPanelProps } from '../panels.ts';
import { WorkspaceAppDialog } from '../workspace-app/WorkspaceAppDialog.tsx';
import { slackDialogModelOf } from './slackDialogModel.ts';
import { SlackStep } from './SlackStep.tsx';
import { StepPlaceContext } from './StepFace.tsx';

/** Where a Bot's Slack app is added, followed and removed. */
export function SlackAppDialog({ agentId, onClose }: TeamBotPanelProps) {
  const { slackApp } = useClient();
  const model = slackDialogModelOf(useAgentRow(agentId));
  const [isAddFlow] = useState(model?.slackStatus === 'none');
  const session = useStore(slackApp.session);
  const isSupported = model?.isSupported === true;
  const usesCreatorConnection = model?.canConnect === false;
  const canInstall = model?.viewerCanInstall === true;

  useEffect(
    () => slackApp.view({ agentId, usesCreatorConnection, canInstall, supported: isSupported }),
    [slackApp, agentId, usesCreatorConnection, canInstall, isSupported],
  );

  // Whoever comes back from Slack's pages wants to see what has become of it.
  useEffect(() => listenToReturns(() => void slackApp.refresh()), [slackApp]);

  // A colleague may have moved or removed the app, or their admin has answered.
  const { slackStatus, workspaceName } = model ?? {};
  useEffect(() => slackApp.noteChange(), [slackApp, slackStatus, workspaceName]);

  if (!model) return null;
  const step: SlackConnectStep = session?.agentId === agentId ? session.step : { kind: 'loading' };
  return (
    <WorkspaceAppDialog onClosed={onClose}>
      {(close) => (
        <StepPlaceContext value={{ model, step, isAddFlow, close }}>
          <SlackStep step={step} />
        </StepPlaceContext>
      )}
    </WorkspaceAppDialog>
  );
}
