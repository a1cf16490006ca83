import { expect, test } from 'vitest';
import type { AuthStatus } from '../../contracts/host/authStatus.ts';
import { createAccountTracker } from './accountTracker.ts';

const signedIn = (authId: string): AuthStatus => ({ kind: 'logged-in', authId, profileReady: true });

test('what was kept for one account is gone before the next one is served', () => {
  const tracker = createAccountTracker();
  const heard: (string | undefined)[] = [];
  tracker.follow((account) => heard.push(account?.slot));
  tracker.addKeeper({ noteAccountDeparted: () => heard.push('departed'), noteTeamChanged: null });
  const statuses: AuthStatus[] = [
    { kind: 'logging-in' },
    { kind: 'logged-out' },
    signedIn('ada'),
    // Her profile has changed, and then she adds an account.
    signedIn('ada'),
    { kind: 'logging-in' },
    signedIn('bob'),
    { kind: 'logged-out' },
  ];
  statuses.forEach(tracker.observe);
  expect(heard).toEqual([undefined, 'ada', 'departed', 'bob', 'departed', undefined]);
});
