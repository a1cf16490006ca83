import { expect, test, vi } from 'vitest';
import type { AccountAccess } from '../../../contracts/host/accountAccess.ts';
import type { Machine } from '../../../contracts/host/machines.ts';
import { shownValue } from '../../../foundation/resources/readState.ts';
import { createManualClock } from '../../../foundation/timing/testing/manualClock.ts';
import { openTestClient } from '../testing/testClient.ts';
import { createTestHost } from '../testing/testHost.ts';

const machine = (machineId: string): Machine => ({
  machineId,
  label: machineId,
  isCurrent: machineId === 'here',
  kind: 'desktop',
  messagesEnabled: false,
  connected: true,
});

async function withMachines() {
  const host = createTestHost();
  host.handlers.getTambMachines = () => ({
    machines: [machine('here'), machine('there')],
    currentMachineRemoved: false,
  });
  const { client } = await openTestClient(host, createManualClock());
  await client.machines.load();
  return { host, client, listed: () => shownValue(client.machines.snapshots.get())?.machines ?? [] };
}

test('a machine is removed for the account that asked, and a reply about another one changes nothing', async () => {
  const { host, client, listed } = await withMachines();
  const remove = (host.handlers.removeTambMachine = vi.fn());
  host.handlers.updateTambMachineLabel = () => machine('here');
  await expect(client.machines.updateLabel({ machineId: 'there', label: 'Loft' })).rejects.toThrow(
    'another machine',
  );
  await client.machines.remove({ machineId: 'there' });
  expect(remove.mock.calls).toEqual([[{ machineId: 'there', accountSlot: 'ada' }]]);
  expect(listed()).toEqual([machine('here')]);
});

test('the next account learns this computer’s id, even if the last one had only just asked for it', async () => {
  const host = createTestHost();
  const id = Promise.withResolvers<string>();
  host.handlers.getMachineId = () => id.promise;
  const { client } = await openTestClient(host, createManualClock());
  host.signIn('bo');
  await vi.waitUntil(() => client.accountSlot.get() === 'bo');
  id.resolve('here');
  await vi.waitFor(() => expect(shownValue(client.machines.ownId.snapshots.get())).toBe('here'));
});

test('a permission goes to the machine that is named, and shows as the host has granted it', async () => {
  const { host, client, listed } = await withMachines();
  const set = (host.handlers.setLocalToolPermission = vi.fn(({ permission }) =>
    permission === 'always' ? 'ask' : permission,
  ));
  await client.localToolPermission.setPermission('never');
  await client.localToolPermission.setPermission('always', 'there');
  expect(set.mock.calls.flat()).toEqual([
    { permission: 'never' },
    { permission: 'always', machineId: 'there' },
  ]);
  expect(listed().map(({ localToolPermission }) => localToolPermission)).toEqual(['never', 'ask']);
  expect(shownValue(client.localToolPermission.snapshots.get())).toBe('never');

  // Another change is saved, and only its answer is lost.
  const machines = [{ ...machine('there'), localToolPermission: 'always' }];
  host.handlers.getTambMachines = () => ({ machines, currentMachineRemoved: false });
  set.mockImplementation(() => Promise.reject(new Error('offline')));
  await expect(client.localToolPermission.setPermission('always', 'there')).rejects.toThrow();
  await vi.waitFor(() => expect(listed()).toEqual(machines));
});

test('an account whose session has ended isn’t offered again', async () => {
  const host = createTestHost();
  let accounts = [{ id: 'bob' }];
  host.handlers.listMivrenAccounts = () => ({ accounts, activeAccountId: null });
  host.handlers.switchMivrenAccount = () => {
    accounts = [];
    return { kind: 'logged-out', cause: 'refresh-rejected' };
  };
  const { client } = await openTestClient(host, createManualClock());
  const listed = () => shownValue(client.savedAccounts.snapshots.get())?.accounts.length;
  await vi.waitFor(() => expect(listed()).toBe(1));
  await client.auth.switchAccount('bob');
  await vi.waitFor(() => expect(listed()).toBe(0));
});

test('terms that one account marks as seen stay unseen for the next', async () => {
  const host = createTestHost();
  const marking = Promise.withResolvers();
  host.handlers.markOrvoBotTermsSeen = () => marking.promise;
  const { client, clock } = await openTestClient(host, createManualClock());
  const marked = client.orvoBotTerms.markSeen();
  host.signIn('bob');
  await clock.advance(0);
  marking.resolve({ seenAtMs: 1 });
  await marked;
  expect(client.orvoBotTerms.snapshots.get().kind).toBe('unseen');
});

test('feedback sent again after a failure keeps its submission id, until it changes or arrives', async () => {
  const host = createTestHost();
  const ids: unknown[] = [];
  host.handlers.submitFeedback = ({ submissionId }) =>
    ids.push(submissionId) < 4 ? { ok: false, code: 'busy' } : { ok: true };
  const { client } = await openTestClient(host, createManualClock());
  for (const includeDiagnostics of [undefined, false, true, true, true])
    await client.feedbackDialog.submit({
      kind: 'general',
      message: 'Hm',
      ...(includeDiagnostics !== undefined && { includeDiagnostics }),
    });
  expect(ids.map((id) => ids.indexOf(id))).toEqual([0, 0, 2, 2, 4]);
});

test('no Bot can be called while speech is hidden for the team, and the next account isn’t affected', async () => {
  const host = createTestHost();
  const access = { privacyDisclaimerRequired: false, isUnified: false };
  let answer: AccountAccess = { ...access, speechUiHidden: true };
  host.handlers.getTambAccess = () => answer;
  const { client } = await openTestClient(host, createManualClock());
  const { agentId } = host.coordinatorOf('ada');
  const canBeCalled = () => {
    const agent = client.roster.agentNow(agentId);
    return agent ? client.voiceCalls.canBeCalled(agent) : null;
  };
  await vi.waitFor(() => expect(canBeCalled()).toBe(false));

  answer = access;
  host.emit('mivren-team-changed', { selectedTeamId: 7, fallback: null, kept: false });
  await vi.waitFor(() => expect(canBeCalled()).toBe(true));

  answer = { ...access, speechUiHidden: true };
  host.emit('mivren-team-changed', { selectedTeamId: null, fallback: null, kept: false });
  await vi.waitFor(() => expect(client.accountAccess.isSpeechHidden()).toBe(true));
  host.handlers.getTambAccess = () => new Promise(() => {});
  host.signIn('bob');
  await vi.waitUntil(() => client.accountSlot.get() === 'bob');
  expect(client.accountAccess.isSpeechHidden()).toBe(false);
});
