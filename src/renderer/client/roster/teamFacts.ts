import type { TeamAgent } from '../../../contracts/host/serverRoster.ts';
import {
  type AgentRow,
  blankRow,
  changeRow,
  fieldsOf,
  isServerHosted,
  type RowChanges,
  SERVER_HARNESS,
} from './agentRow.ts';

/** The team has put it into everybody's sidebar. */
export const mustAlwaysShow = (bot: { isTeamDefault?: boolean }): boolean => bot.isTeamDefault === true;

/** These hold only as long as the team list says so. */
const LISTED_FACTS = [
  'published',
  'isAccessGrantsOnly',
  'isAccessOwnerOnly',
  'viewerCanManage',
  'isTeamDefault',
  'ownerDisplayName',
  'publicDescription',
  'teamRank',
  'addedUserCount',
  'viewerAccess',
  'viewerAllowedActions',
  'sharedWithOthers',
  'automationPolicy',
  'people',
] as const;

const teamFactsOf = (record: TeamAgent): RowChanges => ({
  ...fieldsOf(record, LISTED_FACTS),
  ...fieldsOf(record, ['serverId', 'visibility', 'teamId', 'viewerIsOwner', 'viewerSessionId']),
  ...fieldsOf(record, ['slackStatus', 'slackWorkspaceName', 'botAutoReview']),
  harness: isServerHosted(record) ? SERVER_HARNESS : undefined,
  isAccessGrantsOnly: record.isAccessGrantsOnly || undefined,
  isTeamDefault: record.isTeamDefault || undefined,
  teamsConnected: record.teamsConnected || undefined,
  ownerDisplayName: record.ownerDisplayName || undefined,
  people: record.people?.length ? record.people : undefined,
});

const profileOf = (record: TeamAgent): RowChanges => ({
  ...fieldsOf(record, ['name', 'description', 'title', 'avatarShape', 'avatarColor']),
  ...fieldsOf(record, ['avatarVersion', 'avatarPhoto']),
  ...(record.memberAgentIds && { isGroup: true, memberIds: record.memberAgentIds }),
});

/** A teammate's Bot that no other source lists. It stays out of the sidebar until it is added; a group chat doesn't. */
export function rowOfTeamAgent(record: TeamAgent, previous: AgentRow | undefined): AgentRow {
  const isHidden = !mustAlwaysShow(record) && (previous?.isHiddenFromSidebar ?? !record.memberAgentIds);
  return changeRow(blankRow(record.agentId), {
    ...profileOf(record),
    ...teamFactsOf(record),
    createdAt: record.createdAtMs,
    updatedAt: record.updatedAtMs,
    lastActivityAt: previous?.lastActivityAt,
    isRetrying: false,
    notificationsEnabled: true,
    notifyOnUpdatesEnabled: true,
    origin: 'user',
    isHiddenFromSidebar: isHidden,
    isRemovedFromSidebar: (isHidden && previous?.isRemovedFromSidebar) || undefined,
  });
}

export function mergeServerAgentRow(row: AgentRow, record: TeamAgent): AgentRow {
  const isForced = mustAlwaysShow(record);
  return changeRow(
    row,
    {
      ...(record.viewerIsOwner === false && profileOf(record)),
      ...teamFactsOf(record),
      ...(isForced ? { isHiddenFromSidebar: false } : { isRemovedFromSidebar: row.isRemovedFromSidebar }),
    },
    [...LISTED_FACTS, 'slackWorkspaceName', 'teamsConnected', 'isRemovedFromSidebar'],
  );
}

export const stripTeamFacts = (row: AgentRow): AgentRow =>
  changeRow(row, {}, [...LISTED_FACTS, 'visibility', 'viewerIsOwner']);
