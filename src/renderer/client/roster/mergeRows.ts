import { type AgentRow, blankRow, changeRow, fieldsOf, LIVE_DETAILS, VOICE_FIELDS } from './agentRow.ts';
import type { RowFields } from './rosterRows.ts';

/** Takes from another row of the same Bot what this one's source doesn't keep. */
export function withFallback(row: AgentRow, fallback: AgentRow | undefined): AgentRow {
  if (!fallback) return row;
  const { lastActivityAt } = fallback;
  return changeRow(row, {
    origin: row.origin === 'user' ? fallback.origin : row.origin,
    purpose: row.purpose ?? fallback.purpose,
    lastActivityAt:
      lastActivityAt === undefined ? undefined : Math.max(row.lastActivityAt ?? 0, lastActivityAt),
  });
}

const VISIBILITY_FIELDS = [
  'visibility',
  'published',
  'isAccessGrantsOnly',
  'isAccessOwnerOnly',
  'sharedWithOthers',
] as const;

export type VisibilityFacts = Pick<AgentRow, (typeof VISIBILITY_FIELDS)[number] | 'teamId'>;

/** The facts belong together: those of an earlier visibility go with it. */
function withVisibility(row: AgentRow, override: VisibilityFacts): AgentRow {
  if (override.visibility === undefined) return row;
  const facts = fieldsOf(override, [...VISIBILITY_FIELDS, 'teamId']);
  return changeRow(
    row,
    { ...facts, isAccessGrantsOnly: facts.isAccessGrantsOnly || undefined },
    VISIBILITY_FIELDS,
  );
}

const VIEWER_FIELDS = [
  'viewerIsOwner',
  'viewerCanManage',
  'viewerSessionId',
  'viewerAccess',
  'viewerAllowedActions',
  'automationPolicy',
  'isTeamDefault',
  'ownerDisplayName',
  'publicDescription',
  'people',
  'sharedWithOthers',
  'slackStatus',
  'slackWorkspaceName',
] as const;

/** For a Bot that both list, the server decides these fields. */
export const SERVER_FIELDS = [
  'isGroup',
  'memberIds',
  'suggestions',
  'botAutoReview',
  'draftingDisabled',
  ...VOICE_FIELDS,
] as const;

/**
 * Until the server answers, the last run's copy says who has a server's Bot and what the Bot may do. The box doesn't
 * know that.
 */
export const withSavedFacts = (box: AgentRow, saved: AgentRow): AgentRow =>
  changeRow(
    withVisibility(box, saved),
    fieldsOf(saved, [...VIEWER_FIELDS, 'botAutoReview', 'draftingDisabled']),
  );

/** The server says who a Bot is; the box's row adds what happened in its conversation. */
export function mergeServerIntoBoxRow(box: AgentRow, server: AgentRow): AgentRow {
  const hasSamePicture = (box.avatarVersion ?? null) === (server.avatarVersion ?? null);
  return changeRow(
    withVisibility(withFallback(box, server), server),
    {
      ...fieldsOf(server, VIEWER_FIELDS),
      ...fieldsOf(server, ['name', 'description', 'title', 'createdAt', 'harness', 'serverId']),
      ...fieldsOf(server, SERVER_FIELDS),
      avatarShape: server.avatarShape || undefined,
      avatarColor: server.avatarColor || undefined,
      avatarVersion: server.avatarVersion ?? null,
      avatarPhoto: server.avatarPhoto ?? null,
      avatarDataUrl: server.avatarDataUrl ?? (hasSamePicture ? box.avatarDataUrl : null),
      updatedAt: Math.max(box.updatedAt, server.updatedAt),
      isMessagingGroupBot: server.isMessagingGroupBot || undefined,
    },
    ['suggestions'],
  );
}

/** The rows of the box. They get their order when they are published. */
export interface BoxRows {
  /** The Bot that was opened last. */
  selectedId: string | null;
  rows: ReadonlyMap<string, AgentRow>;
}

export interface RosterUpsert {
  /** Null when it was malformed. The event keeps its place in the order all the same. */
  agent: RowFields | null;
  activeAgentId?: string | undefined;
}

export function upsertAgent(box: BoxRows, { agent, activeAgentId }: RosterUpsert): BoxRows {
  const rows = new Map(box.rows);
  if (agent) {
    const ended =
      agent.isRunning === undefined ? [] : ([...LIVE_DETAILS, 'isRetrying', 'boxHandoff'] as const);
    rows.set(agent.id, changeRow(rows.get(agent.id) ?? blankRow(agent.id), agent, ended));
  }
  if (!activeAgentId) return { selectedId: box.selectedId, rows };
  for (const row of rows.values()) {
    const isActive = row.id === activeAgentId;
    if (row.isActive !== isActive) rows.set(row.id, { ...row, isActive });
  }
  return { selectedId: activeAgentId, rows };
}
