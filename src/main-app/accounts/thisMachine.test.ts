import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { englishTexts } from '../../foundation/messages/testing/englishTexts.ts';
import type { LocalToolPermission } from '../../foundation/model/settings/localToolPermission.ts';
import { createAccountMachines } from './accountMachines.ts';
import { removeTambMachine, updateTambMachineLocalToolPermission } from './machines.ts';
import { createSignedInAccount } from './signedInAccount.ts';
import { openAccountsBench } from './testing/accountsBench.ts';

let bench: Awaited<ReturnType<typeof openAccountsBench>>;
beforeEach(async () => {
  bench = await openAccountsBench();
});
afterEach(() => bench.close());

interface Choices {
  here?: LocalToolPermission;
  elsewhere?: LocalToolPermission;
}

test.each<[string, Choices, LocalToolPermission]>([
  ['was forbidden on another computer', { elsewhere: 'never' }, 'never'],
  ['was allowed on another computer', { elsewhere: 'always' }, 'always'],
  ['was forbidden here without a network', { here: 'never' }, 'never'],
  ['was changed on both', { here: 'never', elsewhere: 'always' }, 'never'],
])('what %s while the app was closed holds after its next start', async (_, choices, expected) => {
  const first = bench.start();
  const status = await first.auth.addMivrenAccount();
  const accountSlot = (status.kind === 'logged-in' && status.authId) || '';
  await first.readMachines();
  const choose = (localToolPermission: LocalToolPermission) =>
    updateTambMachineLocalToolPermission(first.access, {
      accountSlot,
      machineId: 'this-machine',
      localToolPermission,
    });
  await choose('ask');
  await first.readMachines();
  await first.dispose();

  if (choices.elsewhere) await choose(choices.elsewhere);
  if (choices.here) bench.settings.setLocalToolPermission(choices.here);
  const next = bench.start();
  await vi.waitFor(async () => expect(await next.admission.getStatus()).toMatchObject({ kind: 'logged-in' }));
  expect(await next.machines.ensure(await next.admission.getStatus())).toBe(true);
  expect(bench.settings.getLocalToolPermission()).toBe(expected);
  expect(await next.readMachines()).toMatchObject({ machines: [{ localToolPermission: expected }] });
});

test('a permission chosen on another computer applies here once the list of computers is read', async () => {
  const { auth, access, admission, machines: registration } = bench.start();
  const status = await auth.addMivrenAccount();
  const accountSlot = (status.kind === 'logged-in' && status.authId) || '';
  const account = createSignedInAccount({ getStatus: admission.getStatus, access, texts: englishTexts });
  const { getMachines } = createAccountMachines({ access, account, registration });
  await getMachines();
  const change = { machineId: 'this-machine', localToolPermission: 'never' } as const;
  await updateTambMachineLocalToolPermission(access, { accountSlot, ...change });
  expect(await getMachines()).toMatchObject({ machines: [change] });
  expect(bench.settings.getLocalToolPermission()).toBe('never');
});

test('a computer removed from the list asks before it runs anything, and is listed again after a restart', async () => {
  const first = bench.start();
  const status = await first.auth.addMivrenAccount();
  const accountSlot = (status.kind === 'logged-in' && status.authId) || '';
  await first.readMachines();
  bench.settings.setLocalToolPermission('always');
  await removeTambMachine(first.access, { accountSlot, machineId: 'this-machine' });
  expect(await first.readMachines()).toMatchObject({ machines: [], currentMachineRemoved: true });
  expect(bench.settings.getLocalToolPermission()).toBe('ask');
  // The user of this computer may allow it again.
  bench.settings.setLocalToolPermission('always');
  await first.readMachines();
  expect(bench.settings.getLocalToolPermission()).toBe('always');
  await first.dispose();

  const next = bench.start();
  await vi.waitFor(async () => expect(await next.admission.getStatus()).toMatchObject({ kind: 'logged-in' }));
  expect(await next.readMachines()).toMatchObject({ machines: [{ localToolPermission: 'ask' }] });
});

test('an outdated list of computers doesn’t undo a permission chosen here', async () => {
  const { auth, readMachines } = bench.start();
  const { control } = bench.cloud;
  await auth.addMivrenAccount();
  await readMachines();
  bench.settings.setLocalToolPermission('always');
  await readMachines();

  bench.settings.setLocalToolPermission('never');
  const call = 'ListTambMachines';
  const countReads = async () => (await control.calls()).filter((one) => one.call === call).length;
  const before = await countReads();
  await control.setFault({ call, times: 1, does: { kind: 'hold-reply' } });
  const late = readMachines();
  await expect.poll(countReads).toBe(before + 1);
  await readMachines();
  await control.clearFaults();
  await late;
  expect(bench.settings.getLocalToolPermission()).toBe('never');
});
