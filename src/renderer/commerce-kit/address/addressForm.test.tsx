import { act, createElement } from 'react';
import { expect, test } from 'vitest';
import { mount } from '../../../foundation/page/testing/mount.ts';
import { type AddressForm, normalizeBillingAddress, useAddressForm } from './addressForm.ts';

test.each([
  [
    { regionCode: ' de ', postalCode: ' 10119 ', addressLines: ['  ', ' Torstr. 1 '], locality: ' ' },
    { regionCode: 'DE', postalCode: '10119', addressLines: ['Torstr. 1'] },
  ],
  [
    { regionCode: 'IN', postalCode: '११०००१' },
    { regionCode: 'IN', postalCode: '110001' },
  ],
  [{ regionCode: 'DE', postalCode: 'SA70 7BP' }, undefined],
  [{ regionCode: 'PR', postalCode: '009' }, undefined],
  [{ regionCode: '', postalCode: '10119' }, undefined],
  [{ regionCode: 'FR', postalCode: '' }, undefined],
  // Hong Kong has no postal codes.
  [
    { regionCode: 'HK', postalCode: '' },
    { regionCode: 'HK', postalCode: '' },
  ],
])('the address %j is sent as %j', (typed, sent) => {
  expect(normalizeBillingAddress(typed)).toEqual(sent);
});

test('each country keeps its own state, and a city is required only where addresses have one', async () => {
  let form!: AddressForm;
  await mount(
    createElement(function Form() {
      form = useAddressForm({ defaultCountry: 'US' });
      return null;
    }),
  );
  const set = (patch: Parameters<AddressForm['setFields']>[0]) => act(async () => form.setFields(patch));
  expect(form).toMatchObject({ stateMissing: true, cityMissing: true });
  await set({ state: 'WA' });
  await set({ country: 'CA' });
  expect(form).toMatchObject({ fields: { state: '' }, stateMissing: true });
  // Typing the first letters of a country passes through others.
  await set({ country: 'US' });
  expect(form.fields.state).toBe('WA');
  await set({ country: 'CA' });
  // Both countries have a state of that code.
  await set({ country: 'AU', state: 'NT' });
  expect(form.fields.state).toBe('NT');
  await set({ country: 'CA' });
  expect(form.stateMissing).toBe(true);
  await set({ country: 'HK', addressLine1: '1 Peak Road' });
  expect(form.isComplete).toBe(true);
  await set({ country: 'FR' });
  expect(form).toMatchObject({ cityMissing: true, postalMissing: true, postalMalformed: false });
});

test('a corrected street doesn’t keep the old one’s flat', async () => {
  let form!: AddressForm;
  const seed = { regionCode: 'US', postalCode: '94110', addressLines: ['120 Alder St', 'Apt 5'] };
  await mount(
    createElement(function Form() {
      form = useAddressForm({ seed });
      return null;
    }),
  );
  expect(form.street).toBe('120 Alder St, Apt 5');
  await act(async () => form.typeStreet('9 Elm Road'));
  expect(normalizeBillingAddress(form.address)?.addressLines).toEqual(['9 Elm Road']);
});
