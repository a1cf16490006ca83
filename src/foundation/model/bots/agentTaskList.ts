import { isKeyOf, isOneOf } from '../../validate/records.ts';
import { withoutAbsent } from '../../withoutAbsent.ts';

/** A task as the backend sends it. */
export interface AgentTaskRow {
  id?: string;
  name?: string;
  description?: string;
  status?: string;
  updatedAtMs?: bigint;
  unreadEntryId?: string | undefined;
  unreadPreview?: string | undefined;
  unreadAtMs?: bigint | undefined;
  pinnedAtMs?: bigint | undefined;
  subagentIds?: readonly string[];
  cloudAgentKsIds?: readonly string[];
  followed?: boolean;
  fileCount?: number | undefined;
  lastMessageEntryId?: string | undefined;
  lastMessageAtMs?: bigint | undefined;
  key?: string | undefined;
  statusId?: string | undefined;
  statusLabel?: string | undefined;
  statusCategory?: string | undefined;
  documentLinkCount?: number | undefined;
  automationId?: string | undefined;
}

const TRACKED_CATEGORIES = ['unstarted', 'started', 'review', 'completed', 'canceled'] as const;
export type TrackedCategory = (typeof TRACKED_CATEGORIES)[number] | 'unknown';

/** How other services name their issues, such as "ABC-12". */
export const TRACKED_ISSUE_KEY = /^[A-Za-z]{1,16}-[1-9]\d{0,9}$/;

/** The issue of another service that a task follows. */
export interface TrackedIssue {
  key: string;
  statusId: string;
  statusLabel: string;
  category: TrackedCategory;
}

export interface AgentTaskListItem {
  id: string;
  name: string;
  description: string;
  status: 'open' | 'done';
  updatedAtMs: number;
  subagentIds?: string[];
  cloudAgentKsIds?: string[];
  unreadEntryId?: string;
  unreadPreview?: string;
  unreadAtMs?: number;
  pinnedAtMs?: number;
  followed?: true;
  fileCount?: number;
  lastMessageEntryId?: string;
  lastMessageAtMs?: number;
  tracked?: TrackedIssue;
  automationId?: string;
}

const statusOfCategory = {
  unstarted: 'idle',
  started: 'working',
  review: 'idle',
  completed: 'done',
  canceled: 'done',
  unknown: 'idle',
} as const;

/** Other texts are display states already. */
export const trackedTaskStatusOf = (category: string): string =>
  isKeyOf(statusOfCategory, category) ? statusOfCategory[category] : category;

export function normalizeAgentListItem(row: AgentTaskRow): AgentTaskListItem {
  const tracked = trackedIssueOf(row);
  const fileCount = (tracked ? row.documentLinkCount : row.fileCount) ?? 0;
  return {
    id: row.id ?? '',
    name: row.name ?? '',
    description: row.description ?? '',
    status: isDone(row, tracked) ? 'done' : 'open',
    updatedAtMs: timeOf(row.updatedAtMs) ?? 0,
    ...withoutAbsent({
      subagentIds: row.subagentIds?.length ? [...row.subagentIds] : undefined,
      cloudAgentKsIds: row.cloudAgentKsIds?.length ? [...row.cloudAgentKsIds] : undefined,
      unreadEntryId: row.unreadEntryId,
      unreadPreview: row.unreadPreview,
      unreadAtMs: timeOf(row.unreadAtMs),
      pinnedAtMs: timeOf(row.pinnedAtMs),
      followed: row.followed === true || undefined,
      fileCount: fileCount > 0 ? fileCount : undefined,
      lastMessageEntryId: row.lastMessageEntryId,
      lastMessageAtMs: timeOf(row.lastMessageAtMs),
      tracked,
      automationId: row.automationId || undefined,
    }),
  };
}

function trackedIssueOf({ id, key, statusId = '', statusLabel, statusCategory }: AgentTaskRow) {
  if (!key && !statusCategory) return undefined;
  return {
    key: key || id || '',
    statusId,
    statusLabel: statusLabel || statusId,
    category: isOneOf(TRACKED_CATEGORIES, statusCategory) ? statusCategory : ('unknown' as const),
  };
}

const isDone = ({ status = '' }: AgentTaskRow, tracked: TrackedIssue | undefined): boolean =>
  (tracked !== undefined && trackedTaskStatusOf(tracked.category) === 'done') ||
  status.trim().toLowerCase() === 'done';

/** Times cross the wire as 64-bit integers. */
function timeOf(value: bigint | undefined): number | undefined {
  const time = value === undefined ? Number.NaN : Number(value);
  return Number.isFinite(time) ? time : undefined;
}
