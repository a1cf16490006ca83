import { expect, test, vi } from 'vitest';
import type { RerunResult, Routine, RoutineRun } from '../../../contracts/coordinator/routine.ts';
import type { AutomationListing } from '../../../contracts/host/teamBotAutomations.ts';
import { createCell } from '../../../foundation/resources/cell.ts';
import { ClientError } from '../../../foundation/resources/clientFailure.ts';
import { createManualClock } from '../../../foundation/timing/testing/manualClock.ts';
import { type AutomationsDeps, createAutomationsStore } from './automations.ts';
import { createSubagentsStore } from './subagents.ts';
import { createAutomationsBySlot } from './teamBotAutomations.ts';

const named = { agentId: 'bot', automationId: 'a' };
const routineWith = (...runs: RoutineRun[]): Routine => ({
  id: 'a',
  name: 'Tea',
  prompt: '',
  trigger: {},
  triggerDescription: '',
  isEnabled: true,
  createdAt: 1,
  runs,
});
const runThatIs = (status: string) => ({ id: 'r', trigger: 'manual', status, startedAt: 1 });
const offline = () => new ClientError({ code: 'source/transport-failure', boundary: 'client', retry: null });
const settle = () => new Promise((resolve) => setImmediate(resolve));

/** A call that the test answers when it likes. */
function held<Answer>() {
  const answers: PromiseWithResolvers<Answer>[] = [];
  const call = vi.fn<(...args: unknown[]) => Promise<Answer>>(
    () => answers[answers.push(Promise.withResolvers()) - 1]!.promise,
  );
  async function answer(at: number, value: Answer | Error) {
    await settle();
    if (value instanceof Error) answers[at]!.reject(value);
    else answers[at]!.resolve(value);
    await settle();
  }
  return { call, answer };
}

function openStore() {
  const [reads, runs, writes] = [held<Routine[]>(), held<null>(), held<Routine[]>()];
  const reruns = held<{ result: RerunResult }>();
  const source: AutomationsDeps['source'] = {
    getAgentAutomations: reads.call,
    runAgentAutomationNow: runs.call,
    setAgentAutomationEnabled: writes.call,
    deleteAgentAutomation: writes.call,
    runAutomationWebhook: vi.fn(),
    rerunAutomationFromCard: reruns.call,
  };
  const clock = createManualClock();
  const store = createAutomationsStore({ source, clock });
  return { store, clock, reads, runs, writes, reruns, phase: () => store.flights.get().get('bot/a')?.phase };
}

test('a routine is run once however often it is pressed, and again after a failure', async () => {
  const { store, reads, runs } = openStore();
  const first = store.runNow(named).catch(() => 'failed');
  await store.runNow(named);
  await reads.answer(0, [routineWith()]);
  expect(runs.call.mock.calls).toEqual([[{ id: 'bot', automationId: 'a' }]]);
  await runs.answer(0, offline());
  await reads.answer(1, [routineWith()]);
  expect(await first).toBe('failed');
  void store.runNow(named, 'task:t');
  await reads.answer(2, [routineWith()]);
  expect(runs.call).toHaveBeenLastCalledWith({ id: 'bot', automationId: 'a', sessionId: 'task:t' });
});

test('a flight outlasts a read from before its run, follows the run, and cools down', async () => {
  const { store, clock, reads, runs, phase } = openStore();
  void store.runNow(named);
  store.refresh('bot');
  await reads.answer(0, [routineWith()]);
  await reads.answer(1, [routineWith()]);
  expect(phase()).toBe('awaiting');
  await runs.answer(0, null);
  await reads.answer(2, [routineWith(runThatIs('running'))]);
  expect(phase()).toBe('running');
  store.noteAutomationsChanged('bot');
  await reads.answer(3, [routineWith(runThatIs('ok'))]);
  expect(phase()).toBe('cooldown');
  await clock.advance(5000);
  expect(phase()).toBeUndefined();
});

test.each([
  ['shows no run', [routineWith()], 'cooldown'],
  ['fails', offline(), 'cooldown'],
  ['lacks the routine', [], undefined],
])('a run doesn’t stay in flight when the read after it %s', async (_, answer, ending) => {
  const { store, reads, runs, phase } = openStore();
  void store.runNow(named);
  await reads.answer(0, [routineWith()]);
  await runs.answer(0, null);
  await reads.answer(1, answer);
  expect(phase()).toBe(ending);
});

test('presses on a routine’s switch are sent in turn, and none that waits reaches the next account', async () => {
  const { store, reads, writes } = openStore();
  const presses = [false, true, false].map((isEnabled) => store.setEnabled(named, isEnabled).catch(() => {}));
  await writes.answer(0, offline());
  await reads.answer(0, [routineWith()]);
  store.reset();
  await writes.answer(1, [routineWith()]);
  await Promise.all(presses);
  expect(writes.call.mock.calls).toMatchObject([[{ isEnabled: false }], [{ isEnabled: true }]]);
  expect(store.snapshotsFor('bot').get()).toEqual({ status: 'loading' });
});

test.each([
  ['a switch', true, [{ ...routineWith(), isEnabled: false }]],
  ['a switch that still stands as it was', false, [routineWith()]],
  ['a deletion', true, []],
  ['a deletion of what is still there', false, [routineWith()]],
])('when the answer to %s is lost, the list tells whether it has worked: %s', async (what, works, list) => {
  const { store, reads, writes } = openStore();
  const write = what.includes('switch') ? store.setEnabled(named, false) : store.remove(named);
  const outcome = write.then(
    () => true,
    () => false,
  );
  await writes.answer(0, offline());
  await reads.answer(0, list);
  expect(await outcome).toBe(works);
});

test.each([
  ['has begun', 'fulfilled', ['earlier', 'new']],
  // Another window ran it after this one had read the list.
  ['hasn’t', 'rejected', ['earlier']],
])('when the answer to a run is lost, the list tells whether it %s', async (_, status, found) => {
  const { store, reads, runs, phase } = openStore();
  void store.reread('bot');
  await reads.answer(0, [routineWith()]);
  const listed = (...ids: string[]) => [
    routineWith(...ids.toReversed().map((id) => ({ ...runThatIs('running'), id }))),
  ];
  const outcome = Promise.allSettled([store.runNow(named)]);
  await reads.answer(1, listed('earlier'));
  await runs.answer(0, offline());
  await reads.answer(2, listed(...found));
  if (status === 'fulfilled') await reads.answer(3, listed(...found));
  expect(await outcome).toMatchObject([{ status }]);
  expect(phase()).toBe(status === 'fulfilled' ? 'running' : undefined);
});

test('running a routine again from its card rereads the list, whether it worked or not', async () => {
  const { store, reads, reruns } = openStore();
  void store.reread('bot');
  await reads.answer(0, [routineWith()]);
  const outcomes = Promise.allSettled([store.rerunFromCard(named, 'e'), store.rerunFromCard(named, 'f')]);
  expect(reruns.call.mock.calls[0]).toEqual([{ id: 'bot', automationId: 'a', entryId: 'e' }]);
  await reruns.answer(0, { result: 'started' });
  expect(reads.call).toHaveBeenCalledTimes(2);
  await reads.answer(1, [routineWith()]);
  await reruns.answer(1, offline());
  expect(reads.call).toHaveBeenCalledTimes(3);
  expect(await outcomes).toMatchObject([{ value: 'started' }, { status: 'rejected' }]);
});

test('malformed runs don’t remove a routine from the list', async () => {
  const { store, reads } = openStore();
  void store.reread('bot');
  const run = { id: 'r', trigger: 'manual', status: 'ok' };
  const listed = { ...routineWith(), runs: [{ id: 7 }, { ...run, finishedAt: '2031-04-05' }] };
  await reads.answer(0, [listed as never]);
  expect(store.snapshotsFor('bot').get()).toMatchObject({ value: [{ id: 'a', runs: [run] }] });
});

test('a routine counts as deleted only if a read that began after the question lacks it', async () => {
  const { store, reads } = openStore();
  const deleted = () => [...store.presenceOf('bot').get().deleted];
  store.verifyAbsent('bot', ['gone']);
  store.verifyAbsent('bot', ['a']);
  await reads.answer(0, []);
  expect(deleted()).toEqual(['gone']);
  await reads.answer(1, [routineWith()]);
  store.verifyAbsent('bot', ['a', 'gone']);
  expect([deleted(), reads.call.mock.calls.length]).toEqual([['gone'], 2]);
});

test('subagents are read again when they are no longer fresh, and ever more rarely while that fails', async () => {
  const clock = createManualClock();
  const getSubagents = vi.fn(() => Promise.reject(offline()));
  const store = createSubagentsStore({ source: { getSubagents }, clock });
  const subagent = {
    subagentId: 's',
    subagentType: '',
    title: '',
    startedAtMs: 0,
    freshUntilMs: clock.now() + 1000,
  };
  store.ingestSubagentsEvent({ parentAgentId: 'bot', subagents: [subagent] });
  const readsAfter = async (ms: number) => {
    await clock.advance(ms);
    await settle();
    return getSubagents.mock.calls.length;
  };
  for (const [ms, count] of [
    [999, 0],
    [1, 1],
    [5000, 2],
    // From here on the waits are random: 5 to 10 seconds, then 10 to 20, then 20 to 40.
    [4999, 2],
    [5001, 3],
    [4999, 3],
    [15_001, 4],
  ] as const)
    expect(await readsAfter(ms)).toBe(count);
  store.reset();
  expect(await readsAfter(3_600_000)).toBe(4);
});

test('a read from before a change of policy doesn’t undo it, and another account can’t write', async () => {
  const [reads, writes] = [held<AutomationListing>(), held<unknown>()];
  const accountSlot = createCell<string | null>('ada');
  const desktop = {
    listTeamBotAutomations: reads.call,
    setTeamBotCollaboratorAutomationCreation: writes.call,
  };
  const deps = { desktop, clock: createManualClock(), session: { accountSlot } };
  const entry = createAutomationsBySlot(deps as never).entryFor('bot');
  const policyOf = (allowCollaboratorCreation: boolean) => ({
    allowCollaboratorCreation,
    viewerAllowedActions: [],
  });
  const closed: AutomationListing = { kind: 'available', automations: [], policy: policyOf(false) };
  entry.revalidate();
  await reads.answer(0, closed);
  entry.revalidate();
  void entry.setCollaboratorCreation(true);
  await writes.answer(0, { kind: 'updated', policy: policyOf(true) });
  await reads.answer(1, closed);
  expect(JSON.stringify(entry.snapshots.get())).toContain('"allowCollaboratorCreation":true');

  accountSlot.set('bo');
  await expect(entry.setCollaboratorCreation(false)).rejects.toThrow('client/account-changed');
  expect(writes.call.mock.calls).toEqual([[{ agentId: 'bot', allow: true }]]);
});
