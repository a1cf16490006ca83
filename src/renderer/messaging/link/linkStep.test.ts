import { expect, test } from 'vitest';
import {
  FIRST_STEP,
  type LinkAddress,
  type LinkEvent,
  type LinkStep,
  reduceLinkStep,
  RESEND_LIMIT,
} from './linkStep.ts';

const phone: LinkAddress = { kind: 'phone', number: '+447700900418' };
const prefill: LinkAddress = { kind: 'prefill', prefillId: 'known', maskedAddress: '•••418' };
const sent = { codeId: 'first', maskedAddress: '•••418', lineNumber: '+12025550100', resendAfterMs: 30 };

const send = (address: LinkAddress, result: object) =>
  ({ kind: 'sent', address, result }) as Extract<LinkEvent, { kind: 'sent' }>;
const codeSent = (address: LinkAddress = phone) => send(address, { kind: 'sent', ...sent });
const confirm = (result: object) =>
  ({ kind: 'confirmed', code: '123456', sent, result }) as Extract<LinkEvent, { kind: 'confirmed' }>;
const limited = (retryAfterMs: number | null) => send(phone, { kind: 'rate_limited', retryAfterMs });
const resendFailed = send(phone, { kind: 'send_failed', lineNumber: null });

test.for<[string, LinkEvent[], Partial<LinkStep> & object]>([
  [
    'a code ends with its last wrong try',
    [codeSent(), confirm({ kind: 'wrong_code', triesLeft: 0 })],
    { kind: 'code_ended' },
  ],
  [
    'a limit on codes leaves the one that was sent',
    [codeSent(), { kind: 'didnt_get_it' }, limited(60)],
    { kind: 'enter_code', problem: { kind: 'rate_limited', retryAfterMs: 60 } },
  ],
  [
    'a code that comes late can be typed',
    [codeSent(), { kind: 'didnt_get_it' }, { kind: 'got_it' }],
    { kind: 'enter_code', sent },
  ],
  ['a limit without a time ends the retries', [resendFailed, limited(null)], { kind: 'rate_limited' }],
  [
    'a typed email can be changed after a limit',
    [
      send({ kind: 'apple_id_email', email: 'ada@example' }, { kind: 'rate_limited' }),
      { kind: 'change_number' },
    ],
    { kind: 'enter_address', mode: 'apple_id_email' },
  ],
  ['a timed limit delays retries', [resendFailed, limited(60)], { kind: 'send_failed', retryAfterMs: 60 }],
  [
    'a failed attempt in between doesn’t reset the count of codes',
    [codeSent(), resendFailed, codeSent()],
    { kind: 'enter_code', sends: 2 },
  ],
  [
    'another address begins its own count of codes',
    [codeSent(), { kind: 'change_number' }, codeSent(prefill)],
    { kind: 'enter_code', sends: 1 },
  ],
  [
    'a known address that is refused later keeps its code, and offers no other',
    [codeSent(prefill), send(prefill, { kind: 'invalid_address' })],
    { kind: 'enter_code', sends: RESEND_LIMIT, problem: { kind: 'resend_failed' } },
  ],
  [
    'a known address that is refused at once gives way to typing',
    [send(prefill, { kind: 'invalid_address' })],
    FIRST_STEP,
  ],
  [
    'a link without a number of its own has that of the code',
    [codeSent(), confirm({ kind: 'linked', lineNumber: null, arrivedAsSms: true })],
    { kind: 'linked', lineNumber: sent.lineNumber, wasAlreadyLinked: false },
  ],
  [
    'a phone is linked wherever the user has gone meanwhile',
    [
      codeSent(),
      { kind: 'change_number' },
      confirm({ kind: 'linked', lineNumber: null, arrivedAsSms: true }),
    ],
    { kind: 'linked' },
  ],
  [
    'any other late answer changes nothing',
    [codeSent(), { kind: 'change_number' }, confirm({ kind: 'expired' })],
    FIRST_STEP,
  ],
])('%s', ([, events, expected]) => {
  expect(events.reduce(reduceLinkStep, FIRST_STEP)).toMatchObject(expected);
});
