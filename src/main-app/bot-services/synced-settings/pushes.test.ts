import { expect, test } from 'vitest';
import {
  type AccountScope,
  accountScopeOfPrincipal,
} from '../../../foundation/model/accounts/accountScope.ts';
import type { LocalToolPermission } from '../../../foundation/model/settings/localToolPermission.ts';
import { confirmedFieldPush, reportsOf } from './confirmedFieldPush.ts';
import { type PermissionPushDeps, pushLocalToolPermission } from './pushLocalToolPermission.ts';
import { createHostSettingsPushQueue, HostSettingsUnansweredError } from './pushQueue.ts';
import { createHostSettingsPushScheduler } from './pushScheduler.ts';

const ada = accountScopeOfPrincipal({ principal: 'ada' });
const bob = accountScopeOfPrincipal({ principal: 'bob' });

test.each<[string, { serves: AccountScope; isUp: boolean; by: 'reconnect' | 'wait' }]>([
  ['serves somebody else', { serves: bob, isUp: true, by: 'reconnect' }],
  ['doesn’t answer', { serves: ada, isUp: false, by: 'reconnect' }],
  ['fails and never reconnects', { serves: ada, isUp: false, by: 'wait' }],
])('while the box %s, a permission holds here, and the last one reaches the box once', async (_, box) => {
  const later = Promise.withResolvers<void>();
  const landed: unknown[] = [];
  let stored: LocalToolPermission | undefined;
  const scheduler = createHostSettingsPushScheduler({
    boxAccountScope: () => box.serves,
    replayWait: { schedule: () => ({ delayMs: 0, elapsed: later.promise, dispose() {} }) },
    async syncHostSettingsToBox(patch) {
      if (box.isUp) landed.push(patch.localToolPermission);
      return box.isUp ? {} : null;
    },
  });
  const deps: PermissionPushDeps = {
    scheduler,
    getMachineId: async () => 'this',
    settings: {
      getActiveAccountScope: () => ada,
      getLocalToolPermissionCeiling: () => undefined,
      setLocalToolPermission: (permission) => void (stored = permission),
    },
    wait: { schedule: () => ({ delayMs: 0, elapsed: Promise.resolve(), dispose() {} }) },
  };
  const choose = (permission: LocalToolPermission) =>
    pushLocalToolPermission(deps, { scope: ada, machineId: 'this', permission });
  await Promise.all([choose('always'), choose('never')]);
  expect([stored, landed]).toEqual(['never', []]);

  Object.assign(box, { serves: ada, isUp: true });
  if (box.by === 'reconnect') scheduler.replayForActiveAccount();
  later.resolve();
  await new Promise(setImmediate);
  expect(landed).toEqual(['never']);
  scheduler.replayForActiveAccount();
  expect(landed).toEqual(['never']);
});

test('a setting that the box doesn’t know is sent to it only once, as each push wakes the box', async () => {
  const sent: unknown[] = [];
  const end = await confirmedFieldPush({
    field: 'localToolPermission',
    readCurrent: () => ({ localToolPermission: 'never' }),
    async sync(patch) {
      sent.push(patch);
      return {};
    },
    wait: { schedule: () => ({ delayMs: 0, elapsed: Promise.resolve(), dispose() {} }) },
    ...reportsOf('test'),
  });
  expect([end, sent.length]).toEqual(['landed', 1]);
});

test('waiting edits share one send, which is retried before the next task while its outcome is unknown', async () => {
  const log: string[] = [];
  const queue = createHostSettingsPushQueue(async () => {
    log.push('send');
    throw new HostSettingsUnansweredError('lost');
  });
  const push = (name: string, isOwned = true) =>
    queue.push({ stillOwned: () => isOwned, decide: ({ kind }) => void log.push(`${name} ${kind}`) });
  const task = (name: string) => queue.run(async () => log.push(name));
  await Promise.allSettled([task('first'), push('a'), task('second'), push('b'), push('c', false)]);
  expect(log).toEqual(['first', 'c refused', 'send', 'send', 'send', 'a unknown', 'b unknown', 'second']);
});
