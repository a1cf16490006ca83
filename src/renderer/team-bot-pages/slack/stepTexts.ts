import type { MessageId } from '../../../foundation/messages/defineMessages.ts';
import type { Texts } from '../../../foundation/messages/texts.ts';
import type { SlackConnectFailure } from '../../../contracts/host/slackApp.ts';
import type { SlackBlockReason } from '../../client/slack-app/errorReasons.ts';
import type { SlackConnectStep } from '../../client/slack-app/step.ts';
import { slackBusyLookOf } from '../../client/slack-app/stepRules.ts';
import { text } from './messages.ts';

type Say = Texts['say'];
export type Audience = 'owner' | 'member';

interface ConnectionCopy {
  audience: Audience;
  agentName: string;
  workspaceName: string | null;
  isOnceConnected: boolean;
  isAddFlow?: boolean;
}

/** What the connection is good for. */
export function slackConnectionCopy(
  say: Say,
  { audience, agentName, workspaceName, isOnceConnected, isAddFlow = false }: ConnectionCopy,
): string {
  const isOwner = audience === 'owner';
  if (isOnceConnected && isAddFlow)
    return say(isOwner ? text.onceAdded : text.onceAddedMember, { agentName });
  if (isOnceConnected) return say(isOwner ? text.onceConnected : text.onceConnectedMember, { agentName });
  if (workspaceName !== null)
    return say(isOwner ? text.answersIn : text.answersInMember, { agentName, workspaceName });
  return say(isOwner ? text.willAnswer : text.willAnswerMember, { agentName });
}

export const slackAudienceCopy = (
  say: Say,
  { audience, agentName }: { audience: Audience; agentName: string },
): string => say(audience === 'owner' ? text.audienceOwner : text.audienceMember, { agentName });

/** Which form of that copy a step wants. Null: the step has more to say itself. */
export function connectionCopyInputsOf(
  step: SlackConnectStep,
  isAddFlow: boolean,
): Pick<ConnectionCopy, 'isOnceConnected' | 'workspaceName'> | null {
  switch (step.kind) {
    case 'pending_admin_approval':
    case 'checking':
      return { isOnceConnected: true, workspaceName: null };
    case 'awaiting_workspace':
      return { isOnceConnected: !isAddFlow, workspaceName: null };
    case 'mivren_approval_required':
      return { isOnceConnected: true, workspaceName: null };
    case 'connected':
      return { isOnceConnected: false, workspaceName: step.workspaceName };
    default:
      return slackBusyLookOf(step, 'none') ? { isOnceConnected: false, workspaceName: null } : null;
  }
}

export function connectFailureText(
  say: Say,
  failure: SlackConnectFailure,
  { agentName, isAddFlow }: { agentName: string; isAddFlow: boolean },
): string {
  switch (failure) {
    case 'cancelled':
      return say(isAddFlow ? text.failureCancelledAdd : text.failureCancelled, { agentName });
    case 'org_install':
      return say(text.failureOrganization);
    case 'wrong_mivren_account':
      return say(text.failureAccount);
    case 'incomplete':
      return say(text.failureIncomplete);
  }
}

export const BLOCK_TEXTS: Readonly<Record<SlackBlockReason, MessageId>> = {
  rate_limited: text.rateLimited,
  workspace_not_managed: text.blockedNotManaged,
  workspace_locked: text.blockedLocked,
  collaborator_required: text.blockedCollaborator,
  creator_account_required: text.blockedCreator,
  foreign_manager: text.blockedForeign,
  insufficient_scopes: text.blockedScopes,
  app_limit_reached: text.blockedLimit,
  install_denied: text.blockedDenied,
  approval_denied: text.blockedRefused,
  app_missing: text.blockedMissing,
  install_unsupported: text.blockedUnsupported,
  network_blocked: text.blockedNetwork,
  install_conflict: text.blockedConflict,
  workspace_not_allowed: text.blockedWorkspace,
  unknown: text.blockedUnknown,
};
