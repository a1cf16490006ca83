import { expect, test } from 'vitest';
import type { PhoneCall } from '../../card-formats/phoneCall.ts';
import { deviceProblemOf } from '../platform/audio/deviceProblem.ts';
import { resampleWaveformPeaks } from '../platform/audio/waveformPeaks.ts';
import { texts } from '../platform/messages/activeCatalog.ts';
import { advanceFlowingReveal, firstReveal } from './call/wordReveal.ts';
import { voiceCallFailureText } from './call/failureTexts.ts';
import { phoneCallStatusDetail } from './phone-call/phoneCallStatus.ts';

const call: PhoneCall = { callId: 'c', toDisplay: '+1 555 0100', status: 'in_progress', connectedAtMs: 1000 };
const ended = { ...call, status: 'ended', durationMs: 68_000 } as const;

test.each<[Partial<PhoneCall>, Parameters<typeof phoneCallStatusDetail>[1], string | number]>([
  [call, null, 1000],
  [{ ...call, connectedAtMs: undefined }, null, 'Calling…'],
  [{ ...call, isTransferring: true }, null, 'Connecting you…'],
  [{ ...call, isTransferring: true }, 'hang_up', 'Ending call…'],
  [ended, 'hang_up', '1 min 08 s · Ended'],
  [{ ...ended, endReason: 'handed_off', transferTargetName: 'Ada' }, null, 'Transferred to Ada'],
  [{ ...ended, connectedAtMs: undefined, outcome: 'failed' }, null, 'Didn’t go through'],
  [{ ...ended, connectedAtMs: undefined, outcome: 'no_answer' }, null, 'No answer'],
])('says how a phone call stands: %j', (changes, pending, shown) => {
  const detail = phoneCallStatusDetail({ ...call, ...changes } as PhoneCall, pending, texts.get());
  expect(detail.kind === 'live' ? detail.sinceMs : detail.text).toBe(shown);
});

test.each([
  ['Requested device is in use', 'Requested device is in use'],
  ['TypeError: x is undefined at f (app.js:1:2)', 'Try again later.'],
  ['gateway-unreachable: The user’s box is blocked.', 'Try again later.'],
  ['', 'Try again later.'],
])('a failed call shows only details that people can understand: %s', (detail, shown) => {
  const failure = { kind: 'unknown_failure', detail } as const;
  expect(voiceCallFailureText(failure, { name: 'Wren', wasLive: false }, texts.get()).detail).toBe(shown);
});

test('a microphone used by another program isn’t reported as forbidden', () => {
  const textFor = (name: string) => {
    const problem = deviceProblemOf(new DOMException('', name));
    const failure = { kind: 'microphone_unavailable', problem, detail: 'Could not start it' } as const;
    return voiceCallFailureText(failure, { name: 'Wren', wasLive: false }, texts.get()).detail;
  };
  expect(textFor('NotAllowedError')).toMatch('Allow it');
  expect(textFor('NotReadableError')).toMatch('Another program');
});

test('new words are revealed one by one, and those already shown don’t change', () => {
  const first = advanceFlowingReveal(firstReveal('', 'en'), 'Say hel', 'en');
  const second = advanceFlowingReveal(first, 'Say hello, Wren', 'en');
  expect(second.tokens.map(({ text }) => text)).toEqual(['Say ', 'hello, ', 'Wren']);
  expect(second.tokens[0]).toBe(first.tokens[0]);
  expect(second.tokens[1]?.delayMs).toBe(first.tokens[1]?.delayMs);
  // An answer that was cut off is shorter than before.
  expect(advanceFlowingReveal(second, 'Say', 'en').generation).toBe(second.generation + 1);
  expect(firstReveal('Said before', 'en').tokens.some(({ animate }) => animate)).toBe(false);
});

test('each bar of a recording is as high as the loudest moment that it stands for', () => {
  expect(resampleWaveformPeaks('c', [0, 1, 0.5, Number.NaN], 2)).toEqual([1, 1 / 6 + 5 / 12]);
  expect(resampleWaveformPeaks('c', [1], 2.7)).toEqual([1, 1]);
  expect(resampleWaveformPeaks('c', undefined, 3)).toEqual(resampleWaveformPeaks('c', [], 3));
});
