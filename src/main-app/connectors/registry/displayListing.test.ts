import { setImmediate as nextTask } from 'node:timers/promises';
import { expect, test, vi } from 'vitest';
import type { McpListingState, McpServerSummary } from '../../../contracts/host/connectors.ts';
import type { McpServerStatus } from '../../../foundation/mcp/serverStatus.ts';
import { createDisplayListing } from './displayListing.ts';

const rowOf = (serverIdentifier: string, status: McpServerStatus, toolCount = 0): McpServerSummary => ({
  id: serverIdentifier,
  name: serverIdentifier,
  serverIdentifier,
  isTeamServer: false,
  transport: 'http',
  toolCount,
  ...status,
});
const initializing = rowOf('a', { status: 'initializing' });
const stateOf = (...servers: McpServerSummary[]): McpListingState => ({ servers });

test('pages hear of changed servers once, after the rows that they have asked for', async () => {
  const emit = vi.fn();
  const display = createDisplayListing(emit);
  const settled = stateOf(
    rowOf('a', { status: 'connected' }, 3),
    rowOf('b', { status: 'needsAuth', statusDetail: { kind: 'sign_in_pending' } }),
    rowOf('c', { status: 'needsGrant', statusDetail: { kind: 'grant_required' } }),
  );
  display.noteSettled(settled);
  display.beginRead();
  display.noteSettled(settled);
  display.endRead(
    stateOf(initializing, rowOf('b', { status: 'initializing' }), rowOf('c', { status: 'initializing' })),
  );
  expect(emit).not.toHaveBeenCalled();
  await nextTask();
  expect(emit.mock.calls).toEqual([
    [
      [
        { serverIdentifier: 'a', status: 'connected', toolCount: 3 },
        { serverIdentifier: 'b', status: 'connected', pendingSignIn: true, toolCount: 0 },
      ],
    ],
  ]);
  display.noteSettled(settled);
  expect(emit).toHaveBeenCalledOnce();
});

const unreachable = {
  status: 'disconnected',
  statusDetail: { kind: 'bot_computer_unreachable' },
} as const;
test.each([
  ['that nobody tells of', [rowOf('a', unreachable)]],
  ['whose accounts are listed one by one', [rowOf('a#home', { status: 'connected' })]],
])('a server %s is not waited for', (_, settled) => {
  const emit = vi.fn();
  const display = createDisplayListing(emit);
  display.beginRead();
  display.endRead(stateOf(initializing));
  display.noteSettled(stateOf(...settled));
  expect(emit.mock.calls).toEqual([[[]]]);
});

test('changes in one window’s answer are sent to the other windows', () => {
  const emit = vi.fn();
  const display = createDisplayListing(emit);
  const answer = (...servers: McpServerSummary[]) => {
    emit.mockClear();
    display.beginRead();
    display.endRead(stateOf(...servers));
    return emit.mock.calls.flat();
  };
  const [a, b] = [rowOf('a', { status: 'connected' }), rowOf('b', { status: 'connected' })];
  expect(answer(initializing)).toEqual([]);
  expect(answer(a)).toEqual([[{ serverIdentifier: 'a', status: 'connected', toolCount: 0 }]]);
  expect(answer(a, b)).toEqual([[]]);
  expect(answer(b)).toEqual([[]]);
  expect(answer(b)).toEqual([]);
});
