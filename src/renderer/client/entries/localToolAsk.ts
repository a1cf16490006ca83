import type { TranscriptEntry } from '../../../card-formats/transcriptEntry.ts';
import { isTambLocalToolAction, type LocalToolAction } from '../../../foundation/local-tools/actions.ts';
import type { CommandPlace } from '../../../foundation/local-tools/approvals.ts';
import { isUnknownRecord } from '../../../foundation/validate/records.ts';

/** A Bot's request to act on one of the user's own devices. */
export interface LocalToolPermissionAsk extends CommandPlace {
  /** Id of the request, and of its approval. */
  requestId: string;
  action: LocalToolAction;
  target: string;
  status: string;
  /** What the Bot wants to do, in its own words. */
  description?: string;
  title?: string;
  /** Without it, this computer is meant. */
  machineId?: string;
  machineLabel?: string;
  standingGrant?: { kind: 'offered'; recipient: string } | { kind: 'unavailable'; reason: string };
  recipientName?: string;
}

const textOf = (value: unknown) => (typeof value === 'string' && value !== '' ? value : undefined);

/** Null also for an action that this version doesn't know, and so can't describe. */
export function localToolAskOf(entry: TranscriptEntry | null | undefined): LocalToolPermissionAsk | null {
  if (entry?.kind !== 'send-message' || entry.message.type !== 'local-tool-permission') return null;
  const { ask } = entry.message;
  if (!isUnknownRecord(ask) || !isTambLocalToolAction(ask.action)) return null;
  const [requestId, status] = [textOf(ask.requestId), textOf(ask.status)];
  if (!requestId || !status || typeof ask.target !== 'string') return null;
  return {
    requestId,
    status,
    action: ask.action,
    target: ask.target,
    workingDirectory: textOf(ask.workingDirectory),
    isConfined: typeof ask.isConfined === 'boolean' ? ask.isConfined : undefined,
    description: textOf(ask.description),
    title: textOf(ask.title),
    machineId: textOf(ask.machineId),
    machineLabel: textOf(ask.machineLabel),
    standingGrant: standingGrantOf(ask.standingGrant),
    recipientName: textOf(ask.recipientName),
  };
}

function standingGrantOf(grant: unknown): LocalToolPermissionAsk['standingGrant'] {
  if (!isUnknownRecord(grant)) return undefined;
  const recipient = textOf(grant.recipient);
  if (grant.kind === 'offered' && recipient) return { kind: 'offered', recipient };
  return { kind: 'unavailable', reason: textOf(grant.reason) ?? '' };
}

export const isAllowedStatus = (status: string | undefined): boolean =>
  status === 'approved' || status === 'always';

/** An app that Bots may use from then on: its request keeps its card, where others shrink to a line. */
export const isLastingAppGrant = ({ action, status, target }: LocalToolPermissionAsk): boolean =>
  action === 'use-app' && status === 'always' && target.trim() !== '';

const PATH_ACTIONS: readonly LocalToolAction[] = [
  'read-file',
  'read-ai-tool-setup',
  'list-directory',
  'write-file',
];

/** Whether the summary line names the target to the letter, so that it needn't be shown again. */
export const isTargetPlainPath = ({ action, target, description }: LocalToolPermissionAsk): boolean =>
  PATH_ACTIONS.includes(action) && !description?.trim() && /^[!-~]{1,80}$/.test(target);
