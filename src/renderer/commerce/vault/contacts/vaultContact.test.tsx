import { act } from 'react';
import { expect, test, vi } from 'vitest';
import type { VaultCredential } from '../../../../contracts/host/vault.ts';
import { realClock } from '../../../../foundation/clock.ts';
import { mount } from '../../../../foundation/page/testing/mount.ts';
import { typeInto } from '../../../../foundation/page/testing/typeInto.ts';
import { openTestClient } from '../../../client/testing/testClient.ts';
import { createTestHost } from '../../../client/testing/testHost.ts';
import { TambClientProvider } from '../../../client/useClient.tsx';
import { VaultContactDialog } from './VaultContactDialog.tsx';

test.each([
  ['12 Wren Mews', undefined, '9 Elm Road'],
  ['Home', undefined, 'Home'],
  ['12 Wren Mews', '12 Wren Mews', '12 Wren Mews'],
])(
  'a contact named “%s” whose address changes, with “%s” typed, is named “%s”',
  async (title, typed, label) => {
    const address = {
      line1: '12 Wren Mews',
      line2: '',
      city: 'London',
      region: '',
      postalCode: '',
      country: '',
    };
    const contact = { ...address, name: 'Ada', email: '', phone: '' };
    const saved = {
      id: 'a',
      title,
      username: '',
      notes: '',
      sites: [],
      contact,
    } as unknown as VaultCredential;
    const host = createTestHost();
    const put = vi.fn(async (_contact: object) => saved);
    Object.assign(host.handlers, {
      listOrvoBotVaultCredentials: () => [saved],
      putOrvoBotVaultContact: put,
    });
    const { client } = await openTestClient(host, realClock);
    await mount(
      <TambClientProvider client={client}>
        <VaultContactDialog credential={saved} onClose={() => {}} />
      </TambClientProvider>,
    );
    const street = document.querySelector<HTMLInputElement>('input[name="contact_line1"]')!;
    await typeInto(street, '9 Elm Road');
    if (typed) await typeInto(document.querySelector('input')!, typed);
    await act(async () => street.form!.requestSubmit());
    await vi.waitFor(() => expect(put).toHaveBeenCalled());
    expect(put.mock.calls[0]![0]).toMatchObject({ title: label, contact: { line1: '9 Elm Road' } });
  },
);
