import { readFileSync } from 'node:fs';
import { attemptSync } from '../attemptSync.ts';
import type { LocalToolPermission } from '../model/settings/localToolPermission.ts';
import { type LocalToolAction, type LocalToolStanding, localToolActionStanding } from './actions.ts';
import {
  type ApprovalDescription,
  type ApprovalFiles,
  approvalMatches,
  findLiveApproval,
  isApprovedPlace,
  type LocalToolApproval,
} from './approvals.ts';
import { hasStandingGrant, parseLocalStandingGrantFile } from './grantSet.ts';
import { parseGrantRecipient } from './sendTargets.ts';

export const CONSENT_MISSING = "This needs the user's approval on their computer.";
export const PERMISSION_REFUSAL = "The user doesn't allow this on their computer.";
export const MESSAGES_REFUSAL = 'The user has turned Messages off on their computer.';

export type Verdict = { kind: 'allow' } | { kind: 'ask' } | { kind: 'refused'; reason: string };

/** What has authorized a request, according to the backend. */
export type Authorization = 'none' | 'approval' | 'standing';

export interface LocalToolSettings {
  /** The user's choice, limited by the team's ceiling. */
  permission: LocalToolPermission;
  ceiling?: LocalToolPermission;
  messagesEnabled: boolean;
}

export interface DecisionInput extends LocalToolSettings, ApprovalFiles {
  /** Absent when the request can't be described. */
  describes?: ApprovalDescription;
  serverAuthoritative: boolean;
  authorization: Authorization;
  approvalId?: string;
  accountScope?: string;
  standingGrantsPath: string;
  terminalsFolder: string;
  nowMs?: number;
}

/**
 * Messages, apps and mail need consent that was given on this computer, whatever the backend says. And a request that
 * has waited may name a permission that the user has taken back since.
 */
const covers = ({ authorization, permission }: DecisionInput, standing: LocalToolStanding) =>
  standing === 'global' &&
  (authorization === 'approval' || (authorization === 'standing' && permission !== 'never'));

/** A team that allows no "always" allows no standing grants either. */
const allowsStandingGrants = (
  action: LocalToolAction,
  { permission, ceiling = 'always', messagesEnabled }: LocalToolSettings,
): boolean =>
  localToolActionStanding(action) === 'subject' &&
  ceiling === 'always' &&
  permission !== 'never' &&
  (action !== 'send-imessage' || messagesEnabled);

function hasMatchingStandingGrant(input: DecisionInput, describes: ApprovalDescription): boolean {
  const { approvalId, accountScope } = input;
  const { action } = describes;
  if (approvalId || !accountScope || !allowsStandingGrants(action, input)) return false;
  const read = attemptSync(() => parseLocalStandingGrantFile(readFileSync(input.standingGrantsPath, 'utf8')));
  if (!read.ok || read.value.kind !== 'ok') return false;
  const grants = read.value.value;
  const recipient = parseGrantRecipient(describes.recipient);
  return (
    hasStandingGrant(grants, { scope: 'action', accountScope, action }) ||
    (recipient !== null && hasStandingGrant(grants, { scope: 'subject', accountScope, action, recipient }))
  );
}

/**
 * Whether the backend or this computer decides, one account's approval never serves a request that is known to be
 * another's.
 */
export function isOfAnotherAccount(
  approval: LocalToolApproval,
  { serverAuthoritative, accountScope }: Pick<DecisionInput, 'serverAuthoritative' | 'accountScope'>,
): boolean {
  if (accountScope === undefined || approval.accountScope === undefined) return serverAuthoritative;
  return approval.accountScope !== accountScope;
}

/** Whether the backend or this computer decides, a command that was approved here for one folder runs in no other. */
function isElsewhere({ describes, approvalId, ...input }: DecisionInput): boolean {
  // A request that continues a running command names no folder.
  if (!approvalId || describes?.action !== 'run-command' || describes.attachToResourcePath) return false;
  const approval = findLiveApproval(input, approvalId, input.nowMs ?? Date.now());
  return approval !== undefined && !isApprovedPlace(approval, describes);
}

export function decideLocalToolUse(input: DecisionInput): Verdict {
  const { describes, serverAuthoritative, permission, approvalId } = input;
  const standing = describes ? localToolActionStanding(describes.action) : 'global';
  if (serverAuthoritative) {
    if (covers(input, standing)) return { kind: isElsewhere(input) ? 'ask' : 'allow' };
  } else {
    if (input.ceiling === 'never') return { kind: 'refused', reason: PERMISSION_REFUSAL };
    if (permission === 'always' && standing === 'global') return { kind: 'allow' };
    if (permission === 'never' && standing !== 'global')
      return { kind: 'refused', reason: PERMISSION_REFUSAL };
  }
  if (standing === 'setting')
    return input.messagesEnabled ? { kind: 'allow' } : { kind: 'refused', reason: MESSAGES_REFUSAL };
  if (standing === 'subject' && describes && hasMatchingStandingGrant(input, describes))
    return { kind: 'allow' };
  if (!approvalId || !describes) return { kind: 'ask' };

  const approval = findLiveApproval(input, approvalId, input.nowMs ?? Date.now());
  if (!approval || isOfAnotherAccount(approval, input)) return { kind: 'ask' };
  const compared =
    approval.action === 'run-command' ? { ...approval, resourcePath: input.terminalsFolder } : approval;
  return approvalMatches(compared, describes) ? { kind: 'allow' } : { kind: 'ask' };
}
