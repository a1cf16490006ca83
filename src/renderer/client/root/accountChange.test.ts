import { expect, test, vi } from 'vitest';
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

test('of three accounts that overlap only the last comes up, however the others end', async () => {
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
