import { expect, test, vi } from 'vitest';
import { createTaskQueue } from '../../../foundation/tasks/taskQueue.ts';
import { createManualClock } from '../../../foundation/timing/testing/manualClock.ts';
import { openTestClient } from '../testing/testClient.ts';
import { createTestHost } from '../testing/testHost.ts';
import { createAccountChanges } from './accountChange.ts';
import { createSession } from './session.ts';

/** Each account's stored entries arrive, and its restore ends, when the test says so. */
function open() {
  const heard: string[] = [];
  const control = createSession();
  const stagings: PromiseWithResolvers<void>[] = [];
  const restores = new Map<string | null, PromiseWithResolvers<void>>();
  const changes = createAccountChanges({
    control,
    ports: {
      beginIdentityChange() {},
      completeIdentityChange: () => void heard.push('complete'),
      failIdentityChange: () => void heard.push('fail'),
    },
    persistence: {
      stage() {
        stagings.push(Promise.withResolvers());
        return { loaded: stagings.at(-1)!.promise, release() {} };
      },
    },
    modules: [
      {
        members: {},
        ports: {},
        lifecycle: {
          reset() {},
          dispose() {},
          restore: (slot) => restores.set(slot, Promise.withResolvers()).get(slot)!.promise,
          connect: () => void heard.push(`connect ${control.session.accountSlot.get()}`),
        },
      },
    ],
  });
  const enter = async (slot: string) => {
    const entering = changes.enter(slot);
    stagings.at(-1)!.resolve();
    await vi.waitUntil(() => restores.has(slot));
    return { entering, restore: restores.get(slot)! };
  };
  return { heard, changes, stagings, restores, enter };
}

test('calls that wait for an answer when the account changes fail, and do nothing for the next one', async () => {
  const host = createTestHost();
  const [never, act] = [() => new Promise(() => {}), vi.fn()];
  Object.assign(host.handlers, { listPasskeys: never, revokePasskey: act, isWindowShown: () => true });
  host.coordinatorOf('ada').answers.getVoiceCall = never;
  const { client } = await openTestClient(host, createManualClock());
  const { desktop, source } = client;
  const calls: (() => Promise<unknown>)[] = [
    () => desktop.listPasskeys(),
    () => source.getVoiceCall({ id: 'a', callId: 'c' }),
  ];
  const revoke = (): Promise<unknown> => desktop.revokePasskey({ credentialId: 'key' });
  const queue = createTaskQueue();
  const begun = Promise.allSettled([
    // Some callers act after a failure, some in any case, and some calls have others queued behind them.
    ...calls.map((call) => call().catch(revoke)),
    ...calls.map((call) => call().finally(revoke)),
    ...[...calls, revoke, revoke, revoke].map((call) => queue.run(call)),
  ]);
  const isShown = desktop.isWindowShown();
  const heardBy = vi.fn();
  desktop.subscribe({ 'credentials-changed': () => heardBy(client.accountSlot.get()) });
  host.signIn('bo');
  // What the host tells from now on is the next account's.
  host.emit('credentials-changed', null);
  expect(await begun).toEqual(Array(9).fill(expect.objectContaining({ status: 'rejected' })));
  await vi.waitUntil(() => client.accountSlot.get() === 'bo');
  expect(act).not.toHaveBeenCalled();
  expect(heardBy.mock.calls).toEqual([['bo']]);
  // Calls about the computer itself go on.
  expect(await isShown).toBe(true);
  await revoke();
  expect(act).toHaveBeenCalledOnce();
});

test('of three overlapping account changes only the last one completes, however the others end', async () => {
  const { heard, changes, enter } = open();
  const [ada, bo, cy] = [await enter('ada'), await enter('bo'), await enter('cy')];
  ada.restore.resolve();
  bo.restore.reject(new Error('disk'));
  await Promise.all([ada.entering, bo.entering]);
  expect([heard, changes.boot.get().status]).toEqual([[], 'restoring']);
  cy.restore.resolve();
  await cy.entering;
  expect([heard, changes.boot.get().status]).toEqual([['complete', 'connect cy'], 'ready']);
});

test('an account whose entries arrive after it was left is not restored over the next one', async () => {
  const { changes, stagings, restores, enter } = open();
  void changes.enter('ada');
  const bo = await enter('bo');
  stagings[0]!.resolve();
  bo.restore.resolve();
  await bo.entering;
  expect([...restores.keys()]).toEqual(['bo']);
});
