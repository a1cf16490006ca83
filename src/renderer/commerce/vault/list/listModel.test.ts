import { expect, test } from 'vitest';
import type { VaultCredential } from '../../../../contracts/host/vault.ts';
import { type RowSubtitle, type VaultTab, vaultListModelOf } from './listModel.ts';
import { matchSegmentsOf } from './matchSegments.ts';

const address = {
  line1: '48 Juniper Lane',
  line2: '',
  city: 'Tenby',
  region: '',
  postalCode: '',
  country: 'GB',
};
const item = (id: string, fields: Partial<VaultCredential>): VaultCredential => ({
  id,
  title: '',
  username: '',
  notes: '',
  sites: [],
  createdAtMs: 0,
  updatedAtMs: 0,
  ...fields,
});
const vault = [
  item('rail', { title: 'Harbour Rail', username: 'mira', sites: ['https://www.harbour-rail.example'] }),
  item('untitled', { sites: ['tide.example'], username: 'mira' }),
  item('visa', {
    notes: 'for rail tickets',
    card: {
      brand: 'visa',
      last4: '4417',
      expMonth: 8,
      expYear: 2029,
      holderName: 'Mira Kessler',
      nickname: 'Travel',
      billingAddressId: '',
      billingAddress: address,
    },
  }),
  item('studio', {
    title: 'a@b.example',
    notes: 'deliveries by rail',
    contact: { ...address, name: ' ', email: 'a@b.example', phone: '+44 1' },
  }),
];
const wallets = [{ wallet: 'shop_pay', name: 'Shop Pay', pluginId: '7' }] as const;

const shown = (subtitle: RowSubtitle | undefined) =>
  subtitle?.kind === 'card'
    ? `${subtitle.extra}/${subtitle.brand}/${subtitle.last4}`
    : subtitle && `${subtitle.kind}: ${subtitle.text}`;

test.each<[string, VaultTab, string[]]>([
  [
    '',
    'all',
    [
      'a@b.example|text: +44 1',
      'Harbour Rail|text: mira',
      'Shop Pay|undefined',
      'tide.example|text: mira',
      'Travel|Mira Kessler/Visa/4417',
    ],
  ],
  ['', 'card', ['Shop Pay|undefined', 'Travel|Mira Kessler/Visa/4417']],
  [
    ' RÁIL ',
    'all',
    ['Harbour Rail|text: mira', 'Travel|note: for rail tickets', 'a@b.example|note: deliveries by rail'],
  ],
  ['juniper', 'contact', ['a@b.example|text: 48 Juniper Lane, Tenby']],
  ['4417', 'login', []],
])('the rows for "%s" in the tab %s', (query, tab, rows) => {
  const model = vaultListModelOf(vault, {
    query,
    tab,
    locale: '',
    wallets,
    cardLabel: 'Card',
    orvoBotEmailTitle: 'Orvo Bot email',
  });
  expect(model.rows.map(({ title, subtitle }) => `${title}|${shown(subtitle)}`)).toEqual(rows);
  // The open tab doesn't change the counts of the others.
  if (query === '') expect(model.counts).toEqual({ all: 5, login: 2, card: 2, contact: 1 });
});

test.each([
  ['aaa', 'aa', '[aa]a'],
  ['Café Carol', ' CA', '[Ca]fé [Ca]rol'],
  ['ﬁsh', 's', 'ﬁsh'],
  ['', 'a', ''],
  ['all', ' ', 'all'],
])('in "%s", "%s" is marked as %s', (text, query, marked) => {
  const segments = matchSegmentsOf(text, query, 'en');
  expect(segments.map((one) => (one.isMatch ? `[${one.text}]` : one.text)).join('')).toBe(marked);
});
