import { expect, test } from 'vitest';
import { type MainAgentChooserEvent, mainAgentChooserReducer, NOT_OFFERED } from './chooserState.ts';

const eligible = { kind: 'eligible' } as const;
const pick = (agentId: string) => ({ kind: 'pick', agentId }) as const;
const ok = { kind: 'settled', result: 'ok' } as const;
const open = { kind: 'open', error: null };

test.each<[string, MainAgentChooserEvent[], object]>([
  [
    'nothing is confirmed that wasn’t picked',
    [{ kind: 'useExisting' }, { kind: 'confirm' }],
    { ...open, busy: null },
  ],
  [
    'no other Bot is picked while one is being set',
    [{ kind: 'useExisting' }, pick('pip'), { kind: 'confirm' }, pick('wren'), { kind: 'dismiss' }],
    { ...open, busy: 'set', pickedId: 'pip' },
  ],
  ['a dismissed chooser stays closed', [{ kind: 'dismiss' }, eligible], { reason: 'dismissed' }],
  [
    'a completed chooser stays closed',
    [{ kind: 'addNow' }, ok, eligible],
    { reason: 'completed', sawPointer: false },
  ],
  ['another account is asked again', [{ kind: 'addNow' }, ok, { kind: 'pointerUnknown' }, eligible], open],
  [
    'a main Bot that appears by other means closes the chooser',
    [{ kind: 'addNow' }, { kind: 'pointerKnown', agentId: 'pip' }],
    { reason: 'completed', sawPointer: true },
  ],
])('%s', (_, events, expected) => {
  expect([eligible, ...events].reduce(mainAgentChooserReducer, NOT_OFFERED)).toMatchObject(expected);
});
