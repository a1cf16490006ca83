/** An entry that the user wants to see, and that may lie in another chat or beyond the loaded rows. */
export interface PendingJump {
  agentId: string;
  fromAgentId: string | null;
  entryId: string;
  /** A file of the entry, to be opened there. */
  fileName?: string | undefined;
  /** With it, the target is the first unread row and not the entry. */
  boundaryAt?: number;
  /** The window for which an older page was last asked. */
  requestedAt?: string;
  pagesRequested: number;
  shownAtMs?: number;
  parkedAtMs?: number;
}

export interface JumpFacts {
  currentAgentId: string | null;
  nowMs: number;
  isEntryInWindow: boolean;
  isWindowLoading: boolean;
  hasOlderHistory: boolean;
  isLoadingOlderHistory: boolean;
  isOlderHistoryFailed: boolean;
  /** Changes when an older page lands or the rows are replaced. */
  window: string;
}

export type JumpDecision =
  /** Dropped: the user has gone elsewhere. Unreachable: the user waits for it in vain. */
  { kind: 'wait' | 'drop' | 'unreachable' | 'reveal' } | { kind: 'load-older'; requested: PendingJump };

const MAX_AGE_MS = 30_000;
const MAX_PAGES = 20;

export function stampJump(jump: PendingJump, currentAgentId: string | null, nowMs: number): PendingJump {
  const stamp = currentAgentId === jump.agentId ? 'shownAtMs' : 'parkedAtMs';
  return jump[stamp] === undefined ? { ...jump, [stamp]: nowMs } : jump;
}

export function decideJumpToEntry(jump: PendingJump, facts: JumpFacts): JumpDecision {
  const isViewing = facts.currentAgentId === jump.agentId;
  const sinceMs = isViewing ? jump.shownAtMs : jump.parkedAtMs;
  if (sinceMs !== undefined && facts.nowMs - sinceMs > MAX_AGE_MS)
    return { kind: isViewing && !facts.isEntryInWindow ? 'unreachable' : 'drop' };
  if (!isViewing) return { kind: facts.currentAgentId === jump.fromAgentId ? 'wait' : 'drop' };
  if (facts.isEntryInWindow) return { kind: 'reveal' };
  if (facts.isWindowLoading) return { kind: 'wait' };
  if (!facts.hasOlderHistory) return { kind: 'unreachable' };
  if (facts.isLoadingOlderHistory) return { kind: 'wait' };
  if (jump.requestedAt === facts.window) return { kind: facts.isOlderHistoryFailed ? 'unreachable' : 'wait' };
  if (jump.pagesRequested >= MAX_PAGES) return { kind: 'unreachable' };
  return {
    kind: 'load-older',
    requested: { ...jump, pagesRequested: jump.pagesRequested + 1, requestedAt: facts.window },
  };
}
