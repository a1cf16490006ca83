/** A frame that may draw with WebGL. A computer has only a limited number of contexts for that. */
export interface FrameBudgetEntry {
  id: string;
  /** A frame holds its contexts only while it is live. */
  phase: 'live' | 'parked';
  contexts: number;
  visible: boolean;
  /** Must stay live, such as the frame that the user works in. */
  pinned: boolean;
}

export type FrameAdmission = { kind: 'admit'; evict: string[] } | { kind: 'park' };

/** `entries` are in the order in which they may be evicted. */
export function decideFrameAdmission(
  entries: readonly FrameBudgetEntry[],
  candidate: FrameBudgetEntry,
  budget: number,
): FrameAdmission {
  if (candidate.phase === 'live') return { kind: 'admit', evict: [] };
  const live = entries.filter(({ phase }) => phase === 'live');
  let room = live.reduce((left, { contexts }) => left - contexts, budget - candidate.contexts);
  if (room >= 0) return { kind: 'admit', evict: [] };
  if (!candidate.visible && !candidate.pinned) return { kind: 'park' };
  const evict: string[] = [];
  for (const { id, contexts, visible, pinned } of live) {
    if (room >= 0) break;
    if (pinned || (visible && !candidate.pinned)) continue;
    evict.push(id);
    room += contexts;
  }
  return room >= 0 || candidate.pinned ? { kind: 'admit', evict } : { kind: 'park' };
}
