import { expect, test } from 'vitest';
import type { AuthStatus } from '../../contracts/host/authStatus.ts';
import { createMachineRegistrationGate } from './machineRegistration.ts';

test('a computer registers once for each account, and again after a failure', async () => {
  const outcomes = [new Error('down'), undefined, undefined];
  const registered: string[] = [];
  const gate = createMachineRegistrationGate({
    isEnabled: async (slot) => slot !== 'private',
    async register(slot) {
      registered.push(slot);
      const failure = outcomes.shift();
      if (failure) throw failure;
    },
    onProblem() {},
  });
  const ada: AuthStatus = { kind: 'logged-in', authId: 'ada', profileReady: true };
  const both = await Promise.allSettled([gate.ensure(ada), gate.ensure(ada)]);
  expect(both.map(({ status }) => status)).toEqual(['rejected', 'rejected']);
  expect(await Promise.all([gate.ensure(ada), gate.ensure(ada)])).toEqual([true, true]);
  expect(await gate.ensure({ ...ada, authId: 'bob' })).toBe(true);
  expect(await gate.ensure({ ...ada, authId: 'private' })).toBe(false);
  expect(await gate.ensure({ kind: 'logged-out' })).toBe(false);
  expect(registered).toEqual(['ada', 'ada', 'bob']);
});
