import type { ReviewChange, ReviewItem } from '../../../contracts/host/botReview.ts';
import {
  type OrvoBotTeamReviewChange,
  type OrvoBotTeamReviewItem,
  OrvoBotTeamReviewItemStatus as Status,
  OrvoBotTeamReviewMemoryAction as MemoryAction,
  OrvoBotTeamReviewSkillAction as SkillAction,
} from '../../../proto/duzaziru/v1/memories_and_files_pb.js';

export const WIRE_REVIEW_STATUSES = {
  pending: Status.PENDING,
  approved: Status.APPROVED,
  rejected: Status.REJECTED,
};

const STATUSES = ['pending', 'approved', 'rejected'] as const;
const MEMORY_ACTIONS = new Map<MemoryAction, 'write' | 'forget'>([
  [MemoryAction.WRITE, 'write'],
  [MemoryAction.FORGET, 'forget'],
]);
const SKILL_ACTIONS = new Map<SkillAction, 'add' | 'update' | 'remove'>([
  [SkillAction.ADD, 'add'],
  [SkillAction.UPDATE, 'update'],
  [SkillAction.REMOVE, 'remove'],
]);

type WireChange = OrvoBotTeamReviewChange['change'];

function changeOf(change: WireChange): ReviewChange {
  if (change.case === 'skill') {
    const action = SKILL_ACTIONS.get(change.value.action);
    return action ? { kind: 'skill', action, name: change.value.name } : { kind: 'other' };
  }
  const action = change.value && MEMORY_ACTIONS.get(change.value.action);
  if (change.case === undefined || !action) return { kind: 'other' };
  const { memoryType } = change.value;
  return change.case === 'memory'
    ? { kind: 'memory', action, memoryType }
    : { kind: 'folderMemory', action, memoryType, path: change.value.path };
}

function contentOf(change: WireChange): ReviewItem['content'] {
  if (change.case === undefined) return null;
  return change.case === 'skill'
    ? { kind: 'skill', description: change.value.description, body: change.value.content }
    : { kind: 'memory', text: change.value.text };
}

/** Null for an item whose status this app doesn't know. */
export function reviewItemOf(wire: OrvoBotTeamReviewItem): ReviewItem | null {
  const status = STATUSES.find((known) => WIRE_REVIEW_STATUSES[known] === wire.status);
  if (!status) return null;
  const change = wire.change?.change ?? { case: undefined };
  return {
    itemId: wire.itemId,
    status,
    createdAtMs: Number(wire.createdAtMs),
    proposedByUserId: Number(wire.proposedByUserId),
    reviewedAtMs: Number(wire.reviewedAtMs) || null,
    reviewedByUserId: Number(wire.reviewedByUserId) || null,
    summary: wire.change?.summary ?? '',
    change: changeOf(change),
    content: status === 'pending' ? contentOf(change) : null,
  };
}
