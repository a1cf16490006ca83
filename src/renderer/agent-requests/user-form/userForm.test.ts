import { expect, onTestFinished, test, vi } from 'vitest';
import type { FormRequest, FormValues } from '../../../card-formats/forms/userForm.ts';
import { realClock } from '../../../foundation/clock.ts';
import type { AnswerOutcome } from '../../chat/answers/answerEntry.ts';
import { createFormDraft, type FormChoices } from '../../client/answers/formDraft.ts';
import { installErrorClient } from '../../platform/errorReports.ts';
import { fieldProblemsOf } from './fieldProblems.ts';
import { text } from './messages.ts';
import { formatPhoneForRegion } from './phoneRegions.ts';
import { reconcileAfterWake } from './reconcileAfterWake.ts';
import { submissionOf, vaultOfferOf } from './submitForm.ts';

const field = (id: string, traits = {}) => ({ id, label: id, type: 'text', ...traits });

const addressForm: FormRequest = {
  title: 'Address',
  fields: [
    field('street', { autocomplete: 'address-line1' }),
    field('note'),
    field('phone', { type: 'tel' }),
  ],
};
const typed = { street: '9 Elm St', phone: ' 020 7946 0000 ' };
const ticked = { savesToVault: true, contactLabel: 'Mum' };

test.each<[string, Partial<FormChoices>, { isGateOn: boolean; requiresVaultSave?: true }, object]>([
  ['an unticked box saves nothing', { contactLabel: 'Mum' }, { isGateOn: true }, { values: typed }],
  [
    'a ticked box saves under the label',
    ticked,
    { isGateOn: true },
    { values: { ...typed, vault_contact_label: 'Mum' }, saveToVault: true },
  ],
  ['a box that isn’t shown saves nothing', ticked, { isGateOn: false }, { values: typed }],
  [
    'a locked box saves',
    {},
    { isGateOn: false, requiresVaultSave: true },
    { values: typed, saveToVault: true },
  ],
  [
    'a foreign number gets its code',
    { phoneRegions: new Map([['phone', 'GB']]) },
    { isGateOn: true },
    { values: { ...typed, phone: '+44 20 7946 0000' } },
  ],
])('submitting: %s', (_, chosen, { isGateOn, requiresVaultSave }, submission) => {
  const form = { ...addressForm, requiresVaultSave };
  const choices = { ...createFormDraft([]).choices.get(), ...chosen };
  const values = { ...typed, note: '', cc_number: 'of no field' };
  expect(
    submissionOf({
      form,
      values,
      choices,
      offer: vaultOfferOf(form, isGateOn),
      homeRegion: 'US',
      locale: 'de',
    }),
  ).toStrictEqual(submission);
});

test('a field that is left out isn’t sent', () => {
  const choices = createFormDraft([]).choices.get();
  const filled = {
    form: addressForm,
    values: typed,
    choices,
    offer: undefined,
    homeRegion: 'US',
    locale: 'en',
  };
  expect(submissionOf({ ...filled, leftOut: new Set(['phone']) }).values).toEqual({ street: '9 Elm St' });
});

test.each([
  ['011 44 20 7946 0000', 'US', '011 44 20 7946 0000'],
  ['0117 496 0123', 'US', '+44 117 496 0123'],
  ['00 44 20 7946 0000', 'US', '00 44 20 7946 0000'],
])('a British number typed as “%s” in %s is sent as “%s”', (number, homeRegion, sent) => {
  expect(formatPhoneForRegion({ number, region: 'GB', homeRegion })).toBe(sent);
});

test.each([
  ['de', '2,5', '2.5'],
  ['de', '-1.000', '-1000'],
  ['de', '0.125', '0.125'],
  ['de', '03.04.90', '03.04.90'],
  ['es-MX', '1,500', '1500'],
  ['en-DE', '1,500', '1500'],
  ['en-ZA', '1,500', '1500'],
  ['es-US', '1,500', '1500'],
  ['fr', '1 000,5', '1000.5'],
  ['fr', '\u200e-1 000,5 €', '-1000.5'],
  ['fr', '5€20', '5€20'],
  ['hi', '१,००,०००', '100000'],
  ['ar-EG', '1.125', '1.125'],
  ['ar-EG', '١٬١٢٥٫٥', '1125.5'],
  ['ja', '００７', '007'],
  ['ja', '１，０００．５', '1000.5'],
])('in %s, the number “%s” is sent as “%s”', (locale, number, sent) => {
  const form = { title: 'Order', fields: [field('number', { type: 'number' })] };
  const choices = createFormDraft([]).choices.get();
  const filled = { form, values: { number }, choices, offer: undefined, homeRegion: 'US', locale };
  expect(submissionOf(filled).values).toEqual({ number: sent });
});

const fields = [
  ...['cc_number', 'cc_exp', 'cc_csc'].map((id) => field(id)),
  field('name', { required: true }),
  field('terms', { type: 'checkbox', required: true }),
  field('mail', { type: 'email' }),
  field('born', { type: 'date' }),
  field('code', { autocomplete: 'postal-code' }),
  field('country', { autocomplete: 'country' }),
];
const sound = {
  cc_number: '4000 0566 5566 5556',
  cc_exp: '04/27',
  cc_csc: '123',
  name: 'Mira',
  terms: 'true',
  born: '1990-12-01',
  code: 'SA70',
};

test.each<[FormValues, [string, keyof typeof text][]]>([
  [{}, []],
  [
    { name: ' ', terms: 'false' },
    [
      ['name', 'missing'],
      ['terms', 'unticked'],
    ],
  ],
  [{ cc_number: '4000 0566 5566 5557' }, [['cc_number', 'badCardNumber']]],
  [{ cc_exp: '03/27' }, [['cc_exp', 'pastExpiry']]],
  [{ cc_csc: '1234' }, [['cc_csc', 'badSecurityCode']]],
  [{ mail: 'mira.example.com' }, [['mail', 'badEmail']]],
  [{ country: 'United Kingdom' }, [['code', 'badPostalCode']]],
  [{ born: '0090-04-03' }, [['born', 'badDate']]],
  [{ born: '' }, [['born', 'badDate']]],
])('each wrong field has its own problem: %o', (wrong, problems) => {
  const nowMs = new Date(2027, 3, 30, 23).getTime();
  expect([
    ...fieldProblemsOf({ fields, values: { ...sound, ...wrong }, nowMs, halfDates: ['born'] }),
  ]).toEqual(problems.map(([id, problem]) => [id, text[problem]]));
});

test.each<[string, AnswerOutcome<null>, number, number[]]>([
  ['a reminder arrives', { kind: 'landed', sent: null }, Infinity, [3000, 5000, 11_000]],
  ['the form is stale', { kind: 'refused', text: '', isStale: true }, Infinity, [3000, 5000, 11_000]],
  ['the card goes', { kind: 'unknown' }, 6000, [3000, 5000]],
])('the Bot is reminded until %s', async (_, third, leavesAtMs, timesMs) => {
  vi.useFakeTimers({ now: 0 });
  installErrorClient(() => {});
  onTestFinished(() => {
    vi.useRealTimers();
    installErrorClient(null);
  });
  const times: number[] = [];
  const leaving = new AbortController();
  if (leavesAtMs < Infinity) setTimeout(() => leaving.abort(), leavesAtMs);
  const remind = async (): Promise<AnswerOutcome<null>> =>
    times.push(Date.now()) < 3 ? { kind: 'unknown' } : third;
  void reconcileAfterWake({ clock: realClock, signal: leaving.signal, remind });
  await vi.advanceTimersByTimeAsync(200_000);
  expect(times).toEqual(timesMs);
});
