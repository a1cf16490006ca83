import { ROSTER_SLACK_STATUSES } from '../../../contracts/host/serverRoster.ts';
import { agentId, choice, flag, number, text } from '../../../foundation/validate/namedValidators.ts';
import { payloadMapped } from '../../../foundation/validate/payload.ts';
import { isUnknownRecord } from '../../../foundation/validate/records.ts';
import {
  type RpcValidator,
  rpcArray,
  rpcNullable,
  rpcObject,
  rpcOptional,
} from '../../../foundation/validate/rpcValidator.ts';
import { rpcVariants } from '../../../foundation/validate/rpcVariants.ts';
import { captureError } from '../../platform/errorReports.ts';
import { type AgentRow, blankRow } from './agentRow.ts';

/** What a source said of a Bot; an upsert may say little. */
export type RowFields = Partial<AgentRow> & { id: string };

const texts = rpcArray(text);
const textOrNull = rpcNullable(text);
const optionalText = rpcOptional(text);
const activity = rpcObject({
  kind: text,
  tool: optionalText,
  detail: optionalText,
  target: optionalText,
  callId: optionalText,
});

type ReadField = Exclude<keyof AgentRow, 'id' | 'path' | 'lastMessagePreviewSource'>;

const checks: { readonly [Field in ReadField]: RpcValidator<Required<AgentRow>[Field]> } = {
  name: text,
  namedBy: text,
  description: text,
  title: text,
  purpose: text,
  avatarShape: text,
  avatarColor: text,
  avatarVersion: textOrNull,
  avatarPhoto: textOrNull,
  avatarDataUrl: textOrNull,
  createdAt: number,
  updatedAt: number,
  origin: choice('user', 'dev'),
  harness: text,
  snapshotEpoch: text,
  isGroup: flag,
  isMessagingGroupBot: flag,
  memberIds: rpcArray(agentId),
  suggestions: rpcArray(rpcObject({ id: text, icon: text, title: text, detail: text, prompt: text })),

  isActive: flag,
  isRunning: flag,
  isRunningTurn: flag,
  isComposingMessage: flag,
  isRetrying: flag,
  currentActivity: activity,
  runningSessionIds: texts,
  awaitingSessionIds: texts,
  workingTaskSessionIds: texts,
  activeGroupMemberId: text,
  groupTurns: rpcArray(
    rpcObject({
      roomId: text,
      isRunningTurn: flag,
      isComposingMessage: flag,
      currentActivity: rpcOptional(activity),
    }),
  ),
  awaitingUserResponse: rpcNullable(rpcObject({ tabId: text, reason: text, since: number })),
  boxHandoff: rpcNullable(rpcObject({ requestId: text, instruction: text })),
  endedTurn: rpcObject({ turnId: text, clientNonce: text }),
  lastTurnSettlement: rpcObject({ turnId: text, outcome: text, settledAtMs: number, clientNonce: text }),

  lastEntry: rpcNullable(
    rpcVariants('kind', {
      text: { text, sessionPreview: optionalText },
      attachment: { count: number, kinds: rpcOptional(rpcArray(rpcObject({ kind: text, count: number }))) },
      link: { url: text },
    }),
  ),
  lastMessageId: textOrNull,
  newestEntryId: textOrNull,
  hasUnread: flag,
  unreadCount: number,
  unreadThreadCount: number,
  lastViewedAt: number,
  lastActivityAt: number,
  localActivityAt: number,

  notificationsEnabled: flag,
  notifyOnUpdatesEnabled: flag,
  draftingDisabled: flag,
  isHiddenFromSidebar: flag,
  isRemovedFromSidebar: flag,
  voiceId: payloadMapped(textOrNull, (id) => id || null),
  voiceSpeed: number,
  voiceLanguage: text,

  serverId: text,
  visibility: choice('owner', 'team'),
  teamId: number,
  published: flag,
  isAccessGrantsOnly: flag,
  isAccessOwnerOnly: flag,
  sharedWithOthers: flag,
  isTeamDefault: flag,
  teamRank: number,
  addedUserCount: number,
  viewerIsOwner: flag,
  viewerCanManage: flag,
  viewerSessionId: text,
  viewerAccess: choice('direct', 'group', 'team'),
  viewerAllowedActions: rpcArray(choice('share_in_place', 'manage_credentials')),
  automationPolicy: rpcObject({
    allowCollaboratorCreation: flag,
    viewerAllowedActions: rpcArray(choice('create', 'change_policy')),
  }),
  botAutoReview: rpcObject({ approvalMode: choice('default', 'read-only') }),
  ownerDisplayName: text,
  publicDescription: text,
  people: rpcArray(
    rpcObject({ displayName: text, avatarPhoto: textOrNull, isViewer: flag, userId: rpcOptional(number) }),
  ),
  slackStatus: choice(...ROSTER_SLACK_STATUSES),
  slackWorkspaceName: text,
  teamsConnected: flag,
};
const fieldChecks = Object.entries<RpcValidator<unknown>>(checks);

/** Null for a row that names no Bot. A field that makes no sense is left out, and the Bot stays. */
export function parseRowFields(raw: unknown): RowFields | null {
  const id = agentId.check(isUnknownRecord(raw) ? raw.id : undefined, []);
  if (!id.ok || !isUnknownRecord(raw)) {
    captureError(new Error('A row of the roster names no Bot'), { area: 'roster', level: 'warning' });
    return null;
  }
  const fields: RowFields = { id: id.value };
  for (const [field, validator] of fieldChecks) {
    if (raw[field] === undefined) continue;
    const checked = validator.check(raw[field], []);
    if (checked.ok) Object.assign(fields, { [field]: checked.value });
  }
  return fields;
}

export const rowOfFields = (fields: RowFields): AgentRow => ({ ...blankRow(fields.id), ...fields });

export const parseAgentRows = (raws: readonly unknown[]): AgentRow[] =>
  raws.flatMap((raw) => {
    const fields = parseRowFields(raw);
    return fields ? [rowOfFields(fields)] : [];
  });

export const indexRows = (rows: readonly AgentRow[]): Map<string, AgentRow> =>
  new Map(rows.map((row) => [row.id, row]));

/**
 * The Bots with the latest activity come first. Teammates' Bots that were never spoken to follow in the team's order.
 */
export const inRosterOrder = (rows: readonly AgentRow[]): AgentRow[] =>
  rows.toSorted(
    (a, b) =>
      lastMoveOf(b) - lastMoveOf(a) ||
      (a.teamRank ?? UNRANKED) - (b.teamRank ?? UNRANKED) ||
      b.createdAt - a.createdAt ||
      (a.id < b.id ? -1 : 1),
  );

const UNRANKED = Number.MAX_SAFE_INTEGER;

const lastMoveOf = (row: AgentRow) =>
  Math.max(row.lastActivityAt ?? (row.viewerIsOwner === false ? 0 : row.createdAt), row.localActivityAt ?? 0);
