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
  ['the entry is in the window', {}, { isEntryInWindow: true }, 'reveal'],
  ['the entry is in the window, but too late', {}, { isEntryInWindow: true, nowMs: 30_001 }, 'drop'],
  ['it took too long', {}, { nowMs: 30_001 }, 'unreachable'],
  ['the first chat is still open', {}, { currentAgentId: 'a' }, 'wait'],
  ['a third chat is open', {}, { currentAgentId: 'c' }, 'drop'],
  ['this window was already asked for', { requestedAt: 'w' }, {}, 'wait'],
  ['the older page failed', { requestedAt: 'w' }, { isOlderHistoryFailed: true }, 'unreachable'],
  ['no history is left', {}, { hasOlderHistory: false }, 'unreachable'],
])('when %s, the next step of a jump is “$3”', (_, ofJump, ofFacts, kind) => {
  expect(decideJumpToEntry({ ...jump, ...ofJump }, { ...facts, ...ofFacts }).kind).toBe(kind);
});

test('a jump to an entry gives up after twenty pages', () => {
  let pages = 0;
  let decision = decideJumpToEntry(jump, facts);
  while (decision.kind === 'load-older')
    decision = decideJumpToEntry(decision.requested, { ...facts, window: String(++pages) });
  expect([pages, decision.kind]).toEqual([20, 'unreachable']);
});
