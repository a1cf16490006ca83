import type { ReviewItem } from '../../../../contracts/host/botReview.ts';
import { DAY_MS } from '../../../../foundation/timing/durations.ts';

export interface ReviewGroup {
  key: string;
  isRecent: boolean;
  items: ReviewItem[];
}

/** What one person's chats brought up on one day, the newest first. */
export function reviewGroupsOf(items: readonly ReviewItem[], nowMs: number): ReviewGroup[] {
  const groups = Map.groupBy(
    items.toSorted((one, other) => other.createdAtMs - one.createdAtMs),
    ({ proposedByUserId, createdAtMs }) => `${proposedByUserId}/${new Date(createdAtMs).toDateString()}`,
  );
  return [...groups].map(([key, members]) => ({
    key,
    isRecent: members.some(({ createdAtMs }) => nowMs - createdAtMs < DAY_MS),
    // In the order proposed, since a later change may build on an earlier one.
    items: members.toSorted(
      (one, other) => one.createdAtMs - other.createdAtMs || one.itemId.localeCompare(other.itemId),
    ),
  }));
}
