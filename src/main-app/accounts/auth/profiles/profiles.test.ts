import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import {
  type AccountScope,
  accountScopeOfToken,
} from '../../../../foundation/model/accounts/accountScope.ts';
import { type Bench, openBench } from '../testing/authBench.ts';

let bench: Bench;
beforeEach(async () => {
  bench = await openBench();
});
afterEach(() => bench.close());

test('a profile that can’t be read at first is asked for again', async () => {
  const fetchProfile = vi.fn(bench.fetchProfile);
  for (let failure = 0; failure < 3; failure++) fetchProfile.mockRejectedValueOnce(new Error('offline'));
  const app = bench.start({ fetchProfile });
  expect(await app.loginMivren()).toMatchObject({ profileReady: false });
  await vi.waitFor(() =>
    expect(app.published.at(-1)).toMatchObject({ displayName: 'Ada', profileReady: true }),
  );
  expect(fetchProfile).toHaveBeenCalledTimes(4);
});

test('a changed name and picture are shown at once and remembered', async () => {
  const updateProfileName = vi.fn(async () => {});
  const uploadProfilePicture = vi.fn(async () => 'https://pictures.test/ada');
  const app = bench.start({ updateProfileName, uploadProfilePicture });
  await app.loginMivren();
  const scope = accountScopeOfToken({ accessToken: await app.getValidAccessToken() });

  await app.updateDisplayName('  Ada \n Lovelace ');
  expect(updateProfileName).toHaveBeenCalledWith(expect.anything(), 'Ada Lovelace');
  const photo = { contentType: 'image/png', bytes: new Uint8Array(1) } as const;
  await expect(app.updateProfilePicture(photo, 'another' as AccountScope)).rejects.toThrow('superseded');
  expect(uploadProfilePicture).not.toHaveBeenCalled();
  const changed = { displayName: 'Ada Lovelace', profilePictureUrl: 'https://pictures.test/ada' };
  expect(await app.updateProfilePicture(photo, scope)).toMatchObject(changed);
  expect(app.published.at(-1)).toMatchObject(changed);

  const next = bench.start({ updateProfileName });
  await next.secrets.waitForEncryptedStorage();
  await vi.waitFor(async () => expect(await next.getStatus()).toMatchObject(changed));
  expect(await next.updateDisplayName(' ')).toMatchObject({ displayName: undefined });
});
