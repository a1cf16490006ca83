import type { SlackInstallState } from '../../../contracts/host/slackApp.ts';
import type { WorkspaceAppViewer } from '../workspace-app/workspaceAppFlow.ts';
import type { SlackConnectStep } from './step.ts';

/** All that is known of one Bot's Slack app. */
export interface SlackAppSession {
  agentId: string;
  step: SlackConnectStep;
}

export interface SlackAppViewer extends WorkspaceAppViewer {
  /** The Bot answers in Slack through the connection of whoever made it, which this user can't renew. */
  usesCreatorConnection?: boolean;
  /** False for a Bot that can't have an app. */
  supported?: boolean;
  /** False for a user who may only look: asking whether an admin has agreed would install the app. */
  canInstall?: boolean;
  lastKnown?: SlackInstallState;
}
