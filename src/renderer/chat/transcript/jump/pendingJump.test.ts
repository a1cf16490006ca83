import { expect, test } from 'vitest';
import { decideJumpToEntry, type JumpFacts, type PendingJump } from './pendingJump.ts';

const jump: PendingJump = { agentId: 'b', fromAgentId: 'a', entryId: 'e', pagesRequested: 0, shownAtMs: 0 };
const facts: JumpFacts = {
  currentAgentId: 'b',
  nowMs: 30_000,
  isEntryInWindow: false,
  isWindowLoading: false,
  hasOlderHistory: true,
  isLoadingOlderHistory: false,
  isOlderHistoryFailed: false,
  window: 'w',
};

test.each<[string, Partial<PendingJump>, Partial<JumpFacts>, string]>([
  ['in the window', {}, { isEntryInWindow: true }, 'reveal'],
  ['there at last, but too late', {}, { isEntryInWindow: true, nowMs: 30_001 }, 'drop'],
  ['took too long', {}, { nowMs: 30_001 }, 'unreachable'],
  ['still on the first chat', {}, { currentAgentId: 'a' }, 'wait'],
  ['gone to a third chat', {}, { currentAgentId: 'c' }, 'drop'],
  ['asked for this window already', { requestedAt: 'w' }, {}, 'wait'],
  ['that page failed', { requestedAt: 'w' }, { isOlderHistoryFailed: true }, 'unreachable'],
  ['no history left', {}, { hasOlderHistory: false }, 'unreachable'],
])('%s', (_, ofJump, ofFacts, kind) => {
  expect(decideJumpToEntry({ ...jump, ...ofJump }, { ...facts, ...ofFacts }).kind).toBe(kind);
});

test('it gives up after twenty pages', () => {
  let pages = 0;
  let decision = decideJumpToEntry(jump, facts);
  while (decision.kind === 'load-older')
    decision = decideJumpToEntry(decision.requested, { ...facts, window: String(++pages) });
  expect([pages, decision.kind]).toEqual([20, 'unreachable']);
});
