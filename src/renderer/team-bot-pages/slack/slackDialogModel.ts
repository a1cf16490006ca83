import type { RosterSlackStatus } from '../../../contracts/host/serverRoster.ts';
import type { AgentRow } from '../../client/roster/agentRow.ts';
import type { Audience } from './stepTexts.ts';

export interface SlackDialogModel {
  agentName: string;
  audience: Audience;
  /** How Slack stands with the Bot, as far as the roster knows. */
  slackStatus: RosterSlackStatus;
  workspaceName: string | null;
  /** Bots in the box can't be in Slack. */
  isSupported: boolean;
  /** Whether the user may add, move and remove the app. */
  viewerCanInstall: boolean;
  /** Whether the user may authorise Slack for the Bot, in the browser. */
  canConnect: boolean;
}

/** Null for what can't be in Slack. */
export function slackDialogModelOf(agent: AgentRow | undefined): SlackDialogModel | null {
  if (!agent || agent.isGroup) return null;
  const isOwner = agent.viewerIsOwner !== false;
  return {
    agentName: agent.name,
    audience: isOwner ? 'owner' : 'member',
    slackStatus: agent.slackStatus ?? 'none',
    workspaceName: agent.slackWorkspaceName ?? null,
    isSupported: agent.harness === 'temporal',
    viewerCanInstall: isOwner || agent.viewerCanManage === true,
    canConnect: isOwner,
  };
}
