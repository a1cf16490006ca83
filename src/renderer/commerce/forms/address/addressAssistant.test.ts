import { expect, test, vi } from 'vitest';
import type { FormValues, UserFormField } from '../../../../card-formats/forms/userForm.ts';
import type { AddressParts } from '../../../../contracts/host/addresses.ts';
import { createFormDraft } from '../../../client/answers/formDraft.ts';
import { createAddressAssistant } from './addressAssistant.ts';
import { addressGroupsOf } from './addressGroups.ts';

const slots = {
  street: 'address-line1',
  flat: 'address-line2',
  city: 'address-level2',
  region: 'address-level1',
  code: 'postal-code',
  country: 'country-name',
};
const plainFields = Object.entries(slots).map(([id, autocomplete]) => ({
  id,
  label: id,
  type: 'text',
  autocomplete,
}));
const studio = {
  line1: '12 Wren Mews',
  line2: 'Top floor',
  city: 'London',
  region: '',
  postalCode: 'N1 9GU',
  country: 'GB',
};
const suggestion = { id: '1', title: '120 Alder St', subtitle: 'San Francisco' };
const mission = {
  street: '120 Alder Street',
  city: 'San Francisco',
  state: 'California',
  postalCode: '94110',
  countryCode: 'US',
};

function openForm(fields: UserFormField[] = plainFields) {
  const { store, guessed } = createFormDraft(fields.map(({ id }) => id));
  const answer = Promise.withResolvers<AddressParts>();
  const resolve = vi.fn(() => answer.promise);
  const groups = addressGroupsOf(fields);
  const assistant = createAddressAssistant({
    groups,
    values: store,
    guessed,
    contacts: () => [studio],
    homeCountry: 'US',
    lookup: { suggest: async () => [suggestion], resolve },
  });
  return {
    assistant,
    group: groups[0] ?? {},
    enter(edits: FormValues) {
      for (const [id, value] of Object.entries(edits)) assistant.change(id, value);
    },
    async answer(parts: AddressParts) {
      await vi.waitFor(() => expect(resolve).toHaveBeenCalled());
      answer.resolve(parts);
      await new Promise((done) => setImmediate(done));
    },
    shown: () => Object.values(store.read()).join('|'),
  };
}

test.each<[string, FormValues[], string]>([
  [
    'a paste is taken apart',
    [{ street: '9 Elm St, Apt 2, Austin, Texas 78701, USA' }],
    '9 Elm St|Apt 2|Austin|TX|78701|United States',
  ],
  [
    'a typed key is no paste',
    [{ street: '9 Elm St, Austin, TX 787' }, { street: '9 Elm St, Austin, TX 7870' }],
    '9 Elm St, Austin, TX 7870|||||United States',
  ],
  [
    'a contact fills what the user left open',
    [{ street: '12 wren mews' }, { flat: 'Cellar' }],
    '12 wren mews|Cellar|London||N1 9GU|United Kingdom',
  ],
  [
    'a contact in another city fills nothing',
    [{ country: 'United Kingdom', city: 'Leeds', street: '12 Wren Mews' }],
    '12 Wren Mews||Leeds|||United Kingdom',
  ],
  [
    'a new code corrects a guessed region',
    [{ code: '10001' }, { code: '94110' }],
    '|||CA|94110|United States',
  ],
  ['a new code leaves a chosen region', [{ region: 'NV', code: '94110' }], '|||NV|94110|United States'],
  [
    'a region doesn’t follow into another country',
    [{ region: 'WA' }, { country: 'Australia' }],
    '|||||Australia',
  ],
  [
    'a region stays when its country comes back',
    [{ country: 'Mexico', region: 'Jalisco' }, { country: 'Montenegro' }, { country: 'Mexico' }],
    '|||Jalisco||Mexico',
  ],
])('%s', (_, edits, shown) => {
  const form = openForm();
  for (const edit of edits) form.enter(edit);
  expect(form.shown()).toBe(shown);
});

test('values are fitted to a site’s own options', () => {
  const options = { region: [{ value: '43', label: 'Texas' }], country: [{ value: '840', label: 'USA' }] };
  const form = openForm(
    plainFields.map((field) =>
      field.id === 'region' || field.id === 'country'
        ? { ...field, type: 'select', options: options[field.id] }
        : field,
    ),
  );
  form.enter({ street: '9 Elm St, Austin, TX 78701' });
  expect(form.shown()).toBe('9 Elm St||Austin|43|78701|840');
});

test.each<[string, FormValues, AddressParts, string]>([
  ['fills the city', {}, mission, '||San Francisco|CA|94110|United States'],
  ['leaves a city that was typed meanwhile', { city: 'SF' }, mission, '||SF|CA|94110|United States'],
  ['is dropped when the code has changed', { code: '9411' }, mission, '|||CA|9411|United States'],
  [
    'is dropped when it is about another code',
    {},
    { ...mission, postalCode: '94111' },
    '|||CA|94110|United States',
  ],
  [
    'is dropped when it is about another country',
    {},
    { ...mission, countryCode: 'FR' },
    '|||CA|94110|United States',
  ],
])('the answer to a postal code %s', async (_, meanwhile, parts, shown) => {
  const form = openForm();
  form.enter({ code: '94110' });
  form.enter(meanwhile);
  await form.answer(parts);
  expect(form.shown()).toBe(shown);
});

test.each([
  [{}, '120 Alder Street||San Francisco|CA|94110|United States'],
  [{ street: '120 Alder St W' }, '120 Alder St W|||||United States'],
])('a picked suggestion fills the address, unless the user typed on: %o', async (meanwhile, shown) => {
  const form = openForm();
  void form.assistant.pick(form.group, suggestion);
  form.enter(meanwhile);
  await form.answer(mission);
  expect(form.shown()).toBe(shown);
});

test('a country field that belongs to neither address is shared by both', () => {
  const hints = ['shipping address-line1', 'billing address-line1', 'billing address-line1', 'country'];
  const fields = hints.map((autocomplete, index) => ({
    id: `f${index}`,
    label: '',
    type: 'text',
    autocomplete,
  }));
  expect(
    addressGroupsOf(fields).map((group) => [group['address-line1']?.id, group['country-name']?.id]),
  ).toEqual([
    ['f0', 'f3'],
    ['f1', 'f3'],
    [undefined, 'f3'],
  ]);
});
