import { afterEach, beforeEach, expect, test } from 'vitest';
import {
  type AccountScope,
  accountScopeOfToken,
} from '../../../../foundation/model/accounts/accountScope.ts';
import { type Bench, openBench, type Started } from '../testing/authBench.ts';

let bench: Bench;
let app: Started;
let ada: AccountScope;
beforeEach(async () => {
  bench = await openBench();
  app = bench.start();
  await app.loginMivren();
  ada = accountScopeOfToken({ accessToken: await app.getValidAccessToken() });
});
afterEach(() => bench.close());

test('each account has its own team, and only the active account’s can be read', async () => {
  expect(await app.setSelectedTeamId(7, ada)).toEqual({ kind: 'updated' });
  await expect(app.setSelectedTeamId(0, ada)).rejects.toThrow('Selected team id is invalid');
  bench.user.email = 'bob@example.test';
  await app.addMivrenAccount();
  expect(await app.getSelectedTeamId()).toBeUndefined();
  expect(await app.getSelectedTeamIdForAccountScope(ada)).toBeUndefined();
  expect(await app.setSelectedTeamId(8, ada)).toEqual({ kind: 'superseded' });

  await app.switchToSavedAccount(ada);
  expect(await app.getSelectedTeamSnapshot()).toEqual({ kind: 'replace', teamId: 7, accountScope: ada });
  await app.logout();
  expect(await app.getSelectedTeamSnapshot()).toEqual({ kind: 'clear' });
});

test('at the start, the team is unknown until the keyring has answered', async () => {
  await app.setSelectedTeamId(7, ada);
  const next = bench.start();
  expect(await next.getSelectedTeamSnapshot()).toEqual({ kind: 'keep' });
  await expect(next.getSelectedTeamId()).rejects.toMatchObject({ name: 'TambAuthSelectedTeamStateError' });
  await next.secrets.waitForEncryptedStorage();
  expect(await next.getSelectedTeamId()).toBe(7);
});
