import { expect, test } from 'vitest';
import type { AuthStatus } from '../../../../contracts/host/authStatus.ts';
import { describeRestoredSignIn } from './restoredSignIn.ts';

const ada: AuthStatus = { kind: 'logged-in', profileReady: false };
const unreadable = () => Promise.reject(new Error('locked'));

test.each<[string, () => Promise<AuthStatus>, () => Promise<number | undefined>, object]>([
  ['nobody', async () => ({ kind: 'logged-out' }), unreadable, { outcome: 'logged_out' }],
  ['no answer', unreadable, unreadable, { outcome: 'unsettled' }],
  ['no team', async () => ada, async () => undefined, { outcome: 'restored', result: 'team_missing' }],
  ['an unreadable team', async () => ada, unreadable, { outcome: 'restored', result: 'team_unreadable' }],
])('a start that finds %s says so', async (_name, getStatus, getSelectedTeamId, expected) => {
  const event = await describeRestoredSignIn({ getStatus, getSelectedTeamId });
  expect(event).toEqual({ phase: 'restore', ...expected });
});
