import type { Clock } from '../../../foundation/clock.ts';

const UNLINK_SETTLE_MS = 10_000;

interface Link {
  slackTeamId: string;
  linkedAt: number;
}

/** The server goes on listing a workspace for a moment after its unlink. This hides it, unless it was linked anew. */
export function createSlackUnlinkSettle({
  clock,
  onRelinked,
}: {
  clock: Pick<Clock, 'now'>;
  onRelinked?: () => void;
}) {
  const notes = new Map<string, { atMs: number; linkedAt: number | undefined }>();
  const relinked = new Set<string>();
  let allUnlinkedAtMs: number | null = null;
  const isOld = (atMs: number) => clock.now() - atMs >= UNLINK_SETTLE_MS;

  function judge({ slackTeamId, linkedAt }: Link): 'shown' | 'hidden' | 'relinked' {
    const note = notes.get(slackTeamId);
    if (note?.linkedAt !== undefined && note.linkedAt !== linkedAt) return 'relinked';
    if (note) return isOld(note.atMs) && allUnlinkedAtMs === null ? 'shown' : 'hidden';
    if (allUnlinkedAtMs === null || relinked.has(slackTeamId)) return 'shown';
    return linkedAt > allUnlinkedAtMs ? 'relinked' : 'hidden';
  }

  return {
    noteUnlinked(slackTeamId: string, linkedAt: number | undefined) {
      notes.set(slackTeamId, { atMs: clock.now(), linkedAt });
      relinked.delete(slackTeamId);
    },
    noteAllUnlinked() {
      allUnlinkedAtMs = clock.now();
      relinked.clear();
    },
    settle<Snapshot extends { workspaces: readonly Link[] }>(snapshot: Snapshot): Snapshot {
      if (allUnlinkedAtMs !== null && isOld(allUnlinkedAtMs)) {
        allUnlinkedAtMs = null;
        relinked.clear();
      }
      const { hidden = [], relinked: again = [] } = Object.groupBy(snapshot.workspaces, judge);
      for (const { slackTeamId } of again) {
        notes.delete(slackTeamId);
        relinked.add(slackTeamId);
      }
      for (const [slackTeamId, { atMs }] of notes) if (isOld(atMs)) notes.delete(slackTeamId);
      if (again.length > 0) onRelinked?.();
      return hidden.length === 0
        ? snapshot
        : { ...snapshot, workspaces: snapshot.workspaces.filter((link) => !hidden.includes(link)) };
    },
    reset() {
      notes.clear();
      relinked.clear();
      allUnlinkedAtMs = null;
    },
  };
}
