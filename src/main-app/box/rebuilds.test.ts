import { createClient, createRouterTransport } from '@connectrpc/connect';
import { expect, onTestFinished, test, vi } from 'vitest';
import { type BoxMigration, hasMigrationEnded } from '../../contracts/host/boxState.ts';
import { backendRefusal } from '../../local-cloud/serving/faults.ts';
import { startLocalCloud } from '../../local-cloud/startLocalCloud.ts';
import { hastyClock, openTestApp } from '../../local-cloud/testing/testApp.ts';
import { MINUTE_MS } from '../../foundation/timing/durations.ts';
import { createManualClock } from '../../foundation/timing/testing/manualClock.ts';
import { BoxMethods, TambBoxMigrationPhase as Phase } from '../../proto/duzaziru/v1/box_pb.js';
import { AccountChangedFailure } from '../accounts/backend/accountClients.ts';
import { createTelemetry, type Senders } from '../telemetry/telemetry.ts';
import { followBoxMigration } from './boxMigrationWatch.ts';
import { createRecreateComputerHandlers } from './connection/boxRecovery.ts';
import { createUpgradeSchedule } from './upgradeSchedule.ts';

const record = vi.fn<Senders['record']>();
const telemetry = createTelemetry({ senders: { record, recordSignIn() {}, recordSession() {}, track() {} } });

async function open(clock = hastyClock) {
  const cloud = await startLocalCloud({ clock });
  onTestFinished(cloud.stop);
  return { cloud, client: (await openTestApp(cloud)).client('OrvoBotService', BoxMethods) };
}

test('a rebuild is followed to its end, although the first streams are refused', async () => {
  const { cloud, client } = await open();
  const events: BoxMigration[] = [];
  const onEvent = (event: BoxMigration) => void events.push(event);
  const watch = followBoxMigration({ client: () => client, onEvent, telemetry, clock: hastyClock });
  onTestFinished(watch.reset);
  await cloud.control.setFault({
    call: 'WatchTambBoxMigration',
    times: 2,
    does: backendRefusal('unavailable'),
  });
  const rebuild = async () => {
    events.length = 0;
    watch.follow((await client.recreateTambBox({ preserveData: true })).operationId);
    await vi.waitUntil(() => events.some(({ phase }) => hasMigrationEnded(phase)));
    expect(events.map(({ phase }) => phase)).toEqual([
      'backing-up',
      'creating',
      'moving',
      'cleaning-up',
      'done',
    ]);
  };
  await rebuild();
  expect(record.mock.calls.map(([, , fields]) => [fields.phase, fields.reason])).toEqual([
    ['dropped', 'unreachable'],
    ['dropped', 'unreachable'],
    ['recovered', undefined],
  ]);
  // The backend also reports the first rebuild again.
  await rebuild();
});

test('a rebuild started elsewhere is noticed, even after a failed check', async () => {
  const { cloud, client } = await open({ ...hastyClock, schedule: () => ({ dispose() {} }) });
  const watch = followBoxMigration({ client: () => client, onEvent() {}, telemetry, clock: hastyClock });
  onTestFinished(watch.reset);
  await cloud.control.setFault({
    call: 'WatchTambBoxMigration',
    times: 1,
    does: backendRefusal('unavailable'),
  });
  const isWorthwhile = vi.fn(() => true);
  onTestFinished(watch.lookOut(isWorthwhile));
  await vi.waitUntil(() => isWorthwhile.mock.calls.length > 2);
  const { operationId } = await client.recreateTambBox({ preserveData: true });
  await expect.poll(watch.latest).toMatchObject({ phase: 'backing-up', operationId });
});

test('a rebuild without news for half an hour counts as failed, even if its stream stays open', async () => {
  const clock = createManualClock();
  let streams = 0;
  const client = createClient(
    BoxMethods,
    createRouterTransport(({ service }) =>
      service(BoxMethods, {
        async *watchTambBoxMigration({ fromOffsetKey }, { signal }) {
          streams++;
          if (!fromOffsetKey) yield { phase: Phase.CREATING, operationId: 'op', offsetKey: '1' };
          await new Promise((resolve) => signal.addEventListener('abort', resolve));
        },
      }),
    ),
  );
  const watch = followBoxMigration({ client: () => client, onEvent() {}, telemetry, clock });
  watch.follow('op');
  await vi.waitFor(() => expect(watch.latest()?.phase).toBe('creating'));
  await vi.waitFor(() => clock.advance(MINUTE_MS).then(() => expect(watch.latest()?.phase).toBe('failed')), {
    interval: 1,
  });
  expect([Math.round(clock.monotonicNow() / MINUTE_MS), streams]).toEqual([31, 6]);
});

test('a rebuild accepted for an account that has left isn’t followed for the next one', async () => {
  let generation = 0;
  const noteRecreateAccepted = vi.fn();
  const { forceRecreateComputer } = createRecreateComputerHandlers({
    accounts: { generation: () => generation },
    connector: {
      async forceRecreate() {
        await Promise.resolve();
        generation += 1;
        return { status: 'started', operationId: 'op' };
      },
    } as never,
    noteRecreateAccepted,
  });
  await expect(forceRecreateComputer()).rejects.toThrow(AccountChangedFailure);
  expect(noteRecreateAccepted).not.toHaveBeenCalled();
});

test('an upgrade can be scheduled, moved and cancelled, and dismissing an outcome doesn’t cancel it', async () => {
  const { client } = await open({ ...hastyClock, schedule: () => ({ dispose() {} }) });
  const upgrades = createUpgradeSchedule(() => client);
  const plan = { timeZone: 'Europe/Lisbon', localTime: '03:30', recurring: false };
  expect(await upgrades.get()).toEqual({ schedule: null });
  await upgrades.schedule(plan);
  await upgrades.reschedule({ ...plan, localTime: '04:00' });
  expect((await upgrades.cancel({ dismissTerminalOutcome: true })).schedule).toEqual({
    ...plan,
    localTime: '04:00',
    state: 'scheduled',
    nextFireAtMs: expect.any(Number),
    failureReason: null,
  });
  expect((await upgrades.cancel({ dismissTerminalOutcome: false })).schedule).toMatchObject({
    state: 'cancelled',
    nextFireAtMs: null,
  });
});
