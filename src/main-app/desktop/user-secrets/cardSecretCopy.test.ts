import { expect, test, vi } from 'vitest';
import type { CardSecretOutcome } from '../../../foundation/model/bots/cardSecretOutcome.ts';
import { boxCardSecrets } from './boxCardSecrets.ts';
import { copyCardSecrets } from './cardSecretCopy.ts';

const DOWN = 'down';
const reveals = (value: string) => new Map([['KEY', value]]);
const carries = (outcome: CardSecretOutcome['outcome']) => new Map([['KEY', outcome]]);

test.each([
  ['the box’s value comes first', reveals('of the box'), DOWN, 'of this computer', 'copied', 'of the box'],
  ['the box’s bad value gives way', reveals('short'), DOWN, 'of this computer', 'copied', 'of this computer'],
  ['a bad value is not copied', reveals('short'), DOWN, undefined, 'invalid-value', undefined],
  ['nothing without the box', DOWN, DOWN, undefined, 'box-unreachable', undefined],
  ['what the box carried stays', 'unsupported', carries('copied'), 'of this computer', 'copied', undefined],
  ['a box that can’t carry them', 'unsupported', carries('failed'), undefined, 'needs-update', undefined],
] as const)('copying the secrets of a card: %s', async (_, revealed, carried, own, outcome, stored) => {
  const puts: string[][] = [];
  const down = () => Promise.reject(new Error('no box'));
  const outcomes = await copyCardSecrets(
    {
      box: {
        revealCard: async () => (revealed === DOWN ? down() : revealed),
        carryToBot: async () => (carried === DOWN ? down() : carried),
      },
      reveal: () => own,
      put: async (...put) => puts.push(put),
      reportFailure() {},
    },
    { serverId: 'bot', names: ['KEY', 'KEY'] },
  );
  expect(outcomes).toEqual([{ name: 'KEY', outcome }]);
  expect(puts).toEqual(stored ? [['bot', 'KEY', stored]] : []);
});

test.each([{ secrets: { KEY: 'hush' } }, { secrets: [{ name: 'KEY', value: 'hush' }] }])(
  'a box may answer %j',
  async (answer) => {
    const legs = { revealBoxCardSecrets: async () => answer, carryBoxSecretsToBot: vi.fn() };
    expect(await boxCardSecrets(legs).revealCard(['KEY'])).toEqual(new Map([['KEY', 'hush']]));
  },
);
