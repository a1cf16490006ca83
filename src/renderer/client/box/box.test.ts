import { expect, test, vi } from 'vitest';
import type { BoxMigrationPhase, RebuildAnswer } from '../../../contracts/host/boxState.ts';
import { createCell } from '../../../foundation/resources/cell.ts';
import { MINUTE_MS } from '../../../foundation/timing/durations.ts';
import { createManualClock } from '../../../foundation/timing/testing/manualClock.ts';
import { openTestClient } from '../testing/testClient.ts';
import { createTestHost } from '../testing/testHost.ts';
import { createWakeWatch } from './wakeWatch.ts';

const STARTED: RebuildAnswer = { status: 'started', operationId: 'op' };

/** Ada's client, with a box that is up. The backend answers a rebuild when the test says so. */
async function open() {
  const host = createTestHost();
  const reports: Record<string, unknown>[] = [];
  let answer = Promise.withResolvers<RebuildAnswer>();
  const asked = vi.fn(() => (answer = Promise.withResolvers<RebuildAnswer>()).promise);
  Object.assign(host.handlers, {
    updateComputer: asked,
    forceRecreateComputer: asked,
    reportRebuildLifecycle: (report: Record<string, unknown>) => void reports.push(report),
  });
  const { client, clock } = await openTestClient(host, createManualClock());
  const { computerRebuild: rebuild } = client;
  await vi.waitUntil(() => rebuild.actionsSnapshots.get().canUpdate);
  const setLive = (isLive: boolean) => client.connection.ingestStream({ isLive });
  setLive(true);
  return {
    host,
    client,
    clock,
    rebuild,
    reports,
    asked,
    setLive,
    lock: rebuild.lockSnapshots.get,
    actions: rebuild.actionsSnapshots.get,
    async answer(value: RebuildAnswer) {
      await clock.advance(0);
      answer.resolve(value);
      await clock.advance(0);
    },
    async migrate(phase: BoxMigrationPhase, operationId = 'op', detail = '') {
      host.emit('box-migration-changed', { phase, operationId, detail });
      await clock.advance(0);
    },
  };
}

test('a reset holds the lock until its own migration is done and the box is back, and is asked for once', async () => {
  const { rebuild, lock, actions, answer, migrate, setLive, clock, asked } = await open();
  await migrate('failed', 'earlier');
  const outcome = rebuild.resetComputer();
  expect(await rebuild.updateComputer()).toMatchObject({ status: 'not-started', reason: 'single-flight' });
  await answer(STARTED);
  await migrate('wiping');
  setLive(false);
  setLive(true);
  await migrate('done', 'earlier');
  await clock.advance(MINUTE_MS);
  expect(lock()).toMatchObject({ kind: 'reset', operationId: 'op', isRecreateTailInFlight: true });

  await migrate('done');
  expect(await outcome).toEqual({ status: 'completed' });
  await clock.advance(3_000);
  expect(lock()).toMatchObject({ kind: null, lastResolution: 'settled', lastResolutionKind: 'reset' });
  expect(actions()).toMatchObject({ pendingKind: null, failure: null, resetOperationId: 'op' });
  expect(asked).toHaveBeenCalledTimes(1);
});

test('a migration that ends before the request is answered still ends the action', async () => {
  const { rebuild, lock, actions, answer, migrate, clock } = await open();
  const outcome = rebuild.recoverComputer();
  await migrate('failed');
  await answer(STARTED);
  expect(await outcome).toMatchObject({ status: 'failed' });
  expect(lock().lastResolution).toBe('failed');
  expect(actions()).toMatchObject({ pendingKind: null, failure: { kind: 'recover' } });

  // Another window starts a rebuild, and that one works.
  await migrate('wiping', 'next');
  await migrate('done', 'next');
  await clock.advance(3_000);
  expect(lock()).toMatchObject({ kind: null, lastResolution: 'settled' });
  expect(actions()).toMatchObject({ failure: null, error: null });
});

test('a refused rebuild doesn’t count as failed, and leaves the lock to the one already running', async () => {
  const { rebuild, lock, actions, answer, migrate } = await open();
  await migrate('creating', 'scheduled');
  expect(await rebuild.recoverComputer()).toMatchObject({ status: 'refused', reason: 'unknown' });
  const outcome = rebuild.resetComputer();
  await answer({ status: 'rejected', reason: 'in-progress' });
  expect(await outcome).toMatchObject({ status: 'refused', reason: 'in-progress' });
  expect(lock()).toMatchObject({ kind: 'update', operationId: 'scheduled' });
  expect(actions()).toMatchObject({ pendingKind: null, failure: null });
});

test.each([
  ['', { recovery: 'available', reason: undefined }],
  ['agents-busy', { recovery: null, reason: 'agents-busy' }],
  ['store-not-durable', { recovery: null, reason: undefined }],
])('what is offered after an update from elsewhere fails with "%s"', async (detail, expected) => {
  const { client, migrate } = await open();
  await migrate('backing-up');
  await migrate('failed', 'op', detail);
  expect({
    recovery: client.computerRebuildEscalation.snapshots.get().recovery,
    reason: client.computerUpdateRefusal.refusalSnapshots.get()?.reason,
  }).toEqual(expected);
});

test.each(['updateComputer', 'resetComputer'] as const)(
  'an untrackable %s blocks others until the box has gone and come back',
  async (action) => {
    const { rebuild, lock, actions, answer, setLive, clock } = await open();
    void rebuild[action]();
    await answer({ status: 'started-untrackable' });
    await clock.advance(MINUTE_MS);
    expect(await rebuild.resetComputer()).toMatchObject({ status: 'not-started' });
    setLive(false);
    setLive(true);
    await clock.advance(3_000);
    expect(lock().isLocked).toBe(false);
    expect(actions()).toMatchObject({ isBlocked: false, error: null });
  },
);

test('a rebuild that hangs escalates and is reported; one whose box stays away turns into a reconnect', async () => {
  const { client, rebuild, lock, answer, migrate, setLive, clock, reports } = await open();
  const watch = client.computerRebuildEscalation;
  void rebuild.resetComputer();
  await answer(STARTED);
  setLive(false);
  await clock.advance(3 * MINUTE_MS);
  expect(watch.snapshots.get().escalation).toBe('taking-longer');
  watch.keepWaiting();
  expect(watch.snapshots.get().escalation).toBeNull();
  await clock.advance(17 * MINUTE_MS);
  expect(reports.map(({ action, kind }) => action ?? kind)).toEqual([
    'shown',
    'keep_waiting',
    'shown',
    'pending_stall',
    'pending_stall',
  ]);

  await migrate('done');
  await clock.advance(4 * MINUTE_MS);
  expect([lock().kind, watch.snapshots.get().escalation]).toEqual(['reconnecting', 'unreachable']);
  setLive(true);
  await clock.advance(1_000);
  expect(lock().isLocked).toBe(false);
});

test('the next account sees nothing of a rebuild, even if its answer comes late', async () => {
  const { host, client, rebuild, lock, actions, answer } = await open();
  void rebuild.resetComputer();
  host.signIn('bob');
  await vi.waitUntil(() => client.accountSlot.get() === 'bob');
  await answer(STARTED);
  expect(lock()).toMatchObject({ kind: null, lastResolution: null });
  expect(actions()).toMatchObject({ pendingKind: null, resetOperationId: null, failure: null });
});

test('a push outranks an older read, and a handoff that was handed back stays hidden', async () => {
  const { host, client } = await open();
  const { foreverBox } = client;
  const coordinator = host.coordinatorOf('ada');
  const { agentId } = coordinator;
  const handBacks: unknown[] = [];
  coordinator.answers.getForeverBoxStatus = () => ({ agentId, state: 'off' });
  coordinator.answers.handBackForeverBox = (args) => void handBacks.push(args);
  const reading = foreverBox.readStatus(agentId);
  foreverBox.ingestStatus({ agentId, state: 'running', handoff: { requestId: 'r1' } });
  await reading;
  expect(foreverBox.getStatus(agentId)).toMatchObject({ status: { state: 'running' }, readState: 'known' });

  await Promise.all([foreverBox.handBack(agentId), foreverBox.handBack(agentId)]);
  expect(handBacks).toEqual([{ id: agentId, trigger: 'button', requestId: 'r1' }]);
  expect(foreverBox.getStatus(agentId)).toMatchObject({
    handoff: null,
    localHandoffResolution: { requestId: 'r1', resolution: 'handed_back' },
  });
  foreverBox.ingestStatus({ agentId, state: 'running', handoff: { requestId: 'r2' } });
  expect(foreverBox.getStatus(agentId).handoff).toEqual({ requestId: 'r2' });
});

test('a recording is found once the box answers, isn’t revived by a parallel read, and isn’t the next account’s', async () => {
  const { host, client, setLive } = await open();
  const { teachRecording } = client;
  const { agentId, answers } = host.coordinatorOf('ada');
  const state = () => teachRecording.snapshots.get().state;
  answers.getTeachRecordingStatus = () => ({ state: 'recording', agentId });
  answers.startTeachRecording = () => ({ state: 'recording', agentId });
  answers.stopTeachRecording = () => ({ state: 'idle', agentId: null });
  setLive(false);
  setLive(true);
  await vi.waitUntil(() => state() === 'recording');
  await Promise.all([teachRecording.stop(agentId, { save: false }), teachRecording.refresh()]);
  expect(state()).toBe('idle');
  await teachRecording.start(agentId);
  host.signIn('bob');
  await vi.waitUntil(() => client.accountSlot.get() === 'bob');
  expect(state()).toBe('idle');
});

test('a recording counts as begun or ended if only the answer was lost, and goes on if the box refused', async () => {
  const { host, client } = await open();
  const { teachRecording } = client;
  const { agentId, answers } = host.coordinatorOf('ada');
  let status: object = { state: 'idle', agentId: null };
  const answeringNobody = (next: object) => () => {
    status = next;
    throw new Error('The line is down.');
  };
  answers.getTeachRecordingStatus = () => status;
  answers.startTeachRecording = answeringNobody({ state: 'recording', agentId });
  await teachRecording.start(agentId);
  expect(teachRecording.snapshots.get()).toEqual({ state: 'recording', agentId });

  answers.stopTeachRecording = answeringNobody(status);
  await expect(teachRecording.stop(agentId, { save: true })).rejects.toThrow();
  answers.stopTeachRecording = answeringNobody({ state: 'idle', agentId: null });
  await teachRecording.stop(agentId, { save: true });
  expect(teachRecording.snapshots.get().state).toBe('idle');
});

test('a box that leaves its sleep counts as waking, but not for ever', async () => {
  const { client, clock, setLive } = await open();
  setLive(false);
  expect(client.isBoxWaking.get()).toBe(false);
  client.connection.ingestStream({ isLive: false, isAsleep: true });
  setLive(false);
  expect(client.isBoxWaking.get()).toBe(true);
  await clock.advance(2 * MINUTE_MS);
  expect(client.isBoxWaking.get()).toBe(false);
});

test('a sleeping box doesn’t count as waking when its coordinator is replaced or the account changes', async () => {
  const { host, client } = await open();
  const seen: boolean[] = [];
  client.isBoxWaking.subscribe(() => seen.push(client.isBoxWaking.get()));
  const sleep = () => client.connection.ingestStream({ isLive: false, isAsleep: true });
  const isUp = () => client.connection.snapshots.get().transport === 'connected';
  sleep();
  host.coordinatorOf('ada').die();
  await vi.waitUntil(() => !isUp());
  host.sendPort();
  await vi.waitUntil(isUp);
  sleep();
  host.signIn('bob');
  await vi.waitUntil(() => client.accountSlot.get() === 'bob' && isUp());
  sleep();
  expect(seen).toEqual([]);
});

test('a box counts as waking only while it isn’t running and the backend can be reached', () => {
  const up = { transport: 'connected' as const, isStreamLive: true, isBoxAsleep: false, isWayUnknown: false };
  const connection = createCell(up);
  const watch = createWakeWatch({ connection, hostPhase: createCell('settled'), clock: createManualClock() });
  const isWakingAfterSlowCall = () => {
    watch.noteWake();
    return watch.isWaking.get();
  };
  expect(isWakingAfterSlowCall()).toBe(false);
  connection.set({ ...up, isStreamLive: false });
  expect(isWakingAfterSlowCall()).toBe(true);
  connection.set({ ...up, isStreamLive: false, isWayUnknown: true });
  expect(watch.isWaking.get()).toBe(false);
  expect(isWakingAfterSlowCall()).toBe(false);
});
