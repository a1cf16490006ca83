import { expect, test } from 'vitest';
import { noteAuthorizedSlot, noteDeliveredSlot, type SwitchInProgress } from './accountSwitchReports.ts';

type Step = ['delivered' | 'authorized', string | null];

test.each<[string, string, Step[], string | undefined]>([
  [
    'completes when admitted and delivered',
    'user',
    [
      ['authorized', 'bob'],
      ['delivered', 'bob'],
    ],
    'switch_completed',
  ],
  ['waits for the admission', 'user', [['delivered', 'bob']], undefined],
  [
    'also completes the other way round',
    'user',
    [
      ['delivered', 'bob'],
      ['authorized', 'bob'],
    ],
    'switch_completed',
  ],
  ['fails when another account comes', 'user', [['delivered', 'eve']], 'switch_failed'],
  ['fails when nobody comes', 'error', [['delivered', null]], 'switch_failed'],
  ['after an error, is content with the old account', 'error', [['delivered', 'ada']], 'switch_completed'],
  [
    'after an error, follows whoever comes',
    'error',
    [
      ['delivered', 'eve'],
      ['authorized', 'eve'],
    ],
    'switch_completed',
  ],
])('a switch %s', (_name, cause, steps, phase) => {
  let current: SwitchInProgress | null = {
    targetSlot: 'bob',
    cause,
    authorizedSlot: 'ada',
    deliveredToTarget: false,
  };
  const phases: (string | undefined)[] = [];
  for (const [what, slot] of steps) {
    if (!current) break;
    const step: ReturnType<typeof noteDeliveredSlot> =
      what === 'delivered' ? noteDeliveredSlot(current, slot) : noteAuthorizedSlot(current, slot);
    current = step.next;
    phases.push(step.event?.phase);
  }
  expect(phases.at(-1)).toBe(phase);
  expect(current === null).toBe(phase !== undefined);
});
