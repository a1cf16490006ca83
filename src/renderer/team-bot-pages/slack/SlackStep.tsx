import type { ReactNode } from 'react';
import type { SlackConnectStep } from '../../client/slack-app/step.ts';
import { slackBusyLookOf } from '../../client/slack-app/stepRules.ts';
import { useStepPlace } from './StepFace.tsx';
import {
  MivrenApprovalRequired,
  PendingAdminApproval,
  PendingReinstallApproval,
} from './steps/approvals.tsx';
import {
  AwaitingWorkspace,
  ChooseWorkspace,
  ConnectFailed,
  NotConnected,
  Ready,
  ReconnectRequired,
} from './steps/connecting.tsx';
import {
  Connected,
  ConnectionLost,
  RecreateRequired,
  RemovedInSlack,
  WorkspaceMismatch,
} from './steps/installed.tsx';
import { Blocked, Busy, Failed, Unavailable } from './steps/trouble.tsx';

export function SlackStep({ step }: { step: SlackConnectStep }): ReactNode {
  const look = slackBusyLookOf(step, useStepPlace().model.slackStatus);
  if (look) return <Busy {...{ step, look }} />;
  switch (step.kind) {
    case 'unavailable':
      return <Unavailable step={step} />;
    case 'not_connected':
      return <NotConnected step={step} />;
    case 'ready':
      return <Ready step={step} />;
    case 'choose_workspace':
      return <ChooseWorkspace step={step} />;
    case 'awaiting_workspace':
      return <AwaitingWorkspace step={step} />;
    case 'connect_failed':
      return <ConnectFailed step={step} />;
    case 'reconnect_required':
      return <ReconnectRequired step={step} />;
    case 'pending_admin_approval':
      return <PendingAdminApproval step={step} />;
    case 'pending_reinstall_approval':
      return <PendingReinstallApproval step={step} />;
    case 'mivren_approval_required':
      return <MivrenApprovalRequired />;
    case 'connected':
      return <Connected step={step} />;
    case 'removed_in_slack':
      return <RemovedInSlack step={step} />;
    case 'connection_lost':
      return <ConnectionLost />;
    case 'workspace_mismatch':
      return <WorkspaceMismatch step={step} />;
    case 'recreate_required':
      return <RecreateRequired />;
    case 'blocked':
      return <Blocked step={step} />;
    case 'failed':
      return <Failed step={step} />;
    default:
      // All others are drawn by `Busy` above.
      return null;
  }
}
