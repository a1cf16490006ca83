import type { ShareMember } from '../../../client/sharing/vocabulary.ts';
import { keyOfItem } from '../picker/candidates.ts';

export type AddStatus =
  | { kind: 'pending' | 'done' }
  /** `isOnlyWhileListed`: the failure is about somebody on the list, and goes when they leave it. */
  | { kind: 'failed'; reason: string; isOnlyWhileListed?: boolean };

export interface PendingAdd {
  /** The candidate that was picked, with the role that it is to get. */
  member: ShareMember;
  status: AddStatus;
}

/** By principal key, in the order in which they were made. */
export type PendingAdds = ReadonlyMap<string, PendingAdd>;

export type MemberRow = { key: string; member: ShareMember } & (
  | { kind: 'listed' }
  | { kind: 'added'; isPending: boolean }
  | { kind: 'failed'; reason: string }
);

export function mergeMemberRows(members: readonly ShareMember[], adds: PendingAdds): MemberRow[] {
  const listed = new Map(members.map((member) => [keyOfItem(member), member]));
  const untouched = [...listed]
    .filter(([key]) => !adds.has(key))
    .map(([key, member]): MemberRow => ({ kind: 'listed', key, member }));
  const added = [...adds].flatMap(([key, { member: picked, status }]): MemberRow[] => {
    const member = listed.get(key) ?? picked;
    if (status.kind === 'failed')
      return status.isOnlyWhileListed && !listed.has(key)
        ? []
        : [{ kind: 'failed', key, member, reason: status.reason }];
    const isPending = status.kind === 'pending';
    return isPending || listed.has(key) ? [{ kind: 'added', key, member, isPending }] : [];
  });
  return [...untouched, ...added];
}
