import { expect, test, vi } from 'vitest';
import type { VaultContact, VaultCredential } from '../../../contracts/host/vault.ts';
import { realClock } from '../../../foundation/clock.ts';
import { openTestClient } from '../testing/testClient.ts';
import { createTestHost } from '../testing/testHost.ts';

const address = { line1: '1 Main St', line2: '', city: '', region: '', postalCode: '', country: 'US' };
const home: VaultContact = { ...address, name: 'Ada', phone: '', email: '' };
const item = (id: string, contact?: VaultContact): VaultCredential => ({
  id,
  title: id,
  username: '',
  notes: '',
  sites: [],
  createdAtMs: 0,
  updatedAtMs: 0,
  contact,
});

test('a change of account takes the saved addresses away, and ends a photo’s read in the host', async () => {
  const host = createTestHost();
  const read = vi.fn<(args: Record<string, unknown>) => unknown>(() => new Promise(() => {}));
  const cancel = vi.fn();
  Object.assign(host.handlers, {
    listOrvoBotVaultCredentials: () => [
      item('login'),
      item('home', home),
      item('phone', { ...home, line1: '' }),
    ],
    readOrvoBotCardPhoto: read,
    cancelOrvoBotCardPhotoRead: cancel,
  });
  const { orvoBotVault, cardPhotos } = (await openTestClient(host, realClock)).client;
  await orvoBotVault.load();
  expect(orvoBotVault.savedAddresses.get()).toEqual([{ id: 'home', title: 'home', contact: home }]);

  const reading = cardPhotos.readCardPhoto({ photos: [] }, { signal: new AbortController().signal });
  host.signIn('bob');
  await expect(reading).rejects.toThrow();
  expect(cancel.mock.calls).toEqual([[{ readId: read.mock.calls[0]?.[0].readId }]]);
  await vi.waitFor(() => expect(orvoBotVault.savedAddresses.get()).toEqual([]));
});
