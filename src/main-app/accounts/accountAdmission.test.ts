import { expect, test } from 'vitest';
import type { AuthStatus } from '../../contracts/host/authStatus.ts';
import { createAccountAdmission } from './accountAdmission.ts';

const fail = () => {
  throw new Error('ENOSPC');
};

test.each<[string, AuthStatus, object]>([
  [
    'an account whose data can’t be told apart stays out',
    { kind: 'logged-in', authId: 'ada', profileReady: true },
    { kind: 'logged-out', cause: 'claim-needs-startup' },
  ],
  ['a sign-out still counts', { kind: 'logged-out' }, { kind: 'logged-out' }],
])('when settings can’t be written, %s', async (_, status, expected) => {
  const admission = createAccountAdmission({
    auth: {
      getStatus: async () => status,
      subscribe: () => () => {},
      revokeForAccountRefusal: async () => ({ kind: 'completed', status }),
    },
    scoping: { authorizeAndScopeAccount: fail, parkAccount: fail },
  });
  expect(await admission.getStatus()).toEqual(expected);
});
