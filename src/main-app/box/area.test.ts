import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { backendRefusal } from '../../local-cloud/serving/faults.ts';
import type { TailReply } from '../../local-cloud/testing/testApp.ts';
import { botIds, startingBotIdFor } from '../../local-cloud/world/setup/startingIds.ts';
import { localExecStatePaths } from '../../contracts/daemon/stateFiles.ts';
import { TambBoxMigrationPhase as Phase } from '../../proto/duzaziru/v1/box_pb.js';
import { ChatTurnsMethods } from '../../proto/duzaziru/v1/chat_turns_pb.js';
import { serviceOf } from '../../proto/serviceOf.ts';
import { createTambMivrenBackendClient } from '../accounts/backend/backendClient.ts';
import { boxClient } from './connection/backendConnector.ts';
import { openBoxBench } from './testing/boxBench.ts';
import type { TestPage } from './testing/testPage.ts';

let bench: Awaited<ReturnType<typeof openBoxBench>>;
beforeEach(async () => {
  bench = await openBoxBench();
});
afterEach(() => bench.close());

/** Ada is signed in, and a page of hers has its port. */
async function startForAda() {
  const app = await bench.start();
  const page = await app.openPage();
  // Nobody is signed in yet, so the request waits.
  await page.request();
  const ada = await bench.signIn('ada@example.test');
  const link = await page.link(1);
  expect(link.accountSlot).toBe(ada);
  return { app, page, ada, link };
}
const send = (page: TestPage, prompt: string, clientNonce: string, agentId = botIds.box) =>
  page.call('sendPrompt', { agentId, prompt, clientNonce });
const [bobsBoxBot, bobsServerBot] = [botIds.box, botIds.server].map((id) =>
  startingBotIdFor({ userId: 2 }, id),
);
const accepted = { status: 'ok', value: { accepted: true } };

test('after the coordinator has died, a new one serves the same page over a new port', async () => {
  const { app, page, ada } = await startForAda();
  expect(await send(page, 'Good morning', 'm1')).toEqual(accepted);

  app.processes[0]!.kill('SIGKILL');
  expect((await page.link(2)).accountSlot).toBe(ada);
  expect(await page.links[0]!.session.settled).toMatchObject({ outcome: 'closed' });
  expect(await send(page, 'Good morning', 'm1')).toEqual(accepted);
  expect(await page.call('countAgents')).toEqual({ status: 'ok', value: 2 });
  expect(bench.reports.filter(({ event }) => event === 'tamb.desktop.coordinator_lifecycle')).toMatchObject([
    { fields: { outcome: 'exited', exit_code_class: 'signal' } },
    { fields: { outcome: 'relaunched', relaunch_seq: 1 } },
  ]);

  await app.quit();
  expect(app.processes.map(({ exitCode, signalCode }) => exitCode ?? signalCode)).not.toContain(null);
});

test('a start without the backend reports the way to the box as unknown, though it tries the last one', async () => {
  const { app } = await startForAda();
  await app.quit();
  await bench.cloud.control.setReachable({ isReachable: false });
  const page = await (await bench.start()).openPage();
  await page.request();
  const { events } = await page.link(1);
  const lines = () => events.filter(({ family }) => family === 'gateway-stream');
  const isUnknown = () => lines().some(({ payload }) => (payload as { isWayUnknown?: true }).isWayUnknown);
  await page.until(() => isUnknown() || undefined);
  await bench.cloud.control.setReachable({ isReachable: true });
  await page.until(() => (lines().at(-1)!.payload as { isLive: boolean }).isLive || undefined);
  expect(lines().at(-1)!.payload).toEqual({ isLive: true });
});

test('a prompt for one account never reaches the box of the next', async () => {
  const { app, page } = await startForAda();
  expect(await send(page, 'From Ada', 'a1')).toEqual(accepted);
  const [fromAda] = await bench.sent('sendPrompt');

  // Bob's credentials are in place, but the box area of the host hasn't been told yet.
  const tellAccounts = app.holdAccounts();
  const bob = await bench.signIn('bob@example.test');
  expect(await send(page, 'Still from Ada', 'a2')).toMatchObject({ status: 'failed' });
  tellAccounts();
  expect((await page.link(2)).accountSlot).toBe(bob);
  expect(await page.links[0]!.session.call('countAgents', null)).toMatchObject({ status: 'failed' });
  expect(await send(page, 'From Bob', 'b1', bobsBoxBot)).toEqual(accepted);

  const prompts = await bench.cloud.control.calls({ call: 'sendPrompt' });
  expect(prompts.map(({ body }) => (body as { prompt: string }).prompt)).toEqual(['From Ada', 'From Bob']);
  expect(prompts[1]!.headers.authorization).not.toBe(fromAda!.authorization);
});

test('switching accounts during a send and a reply leaks nothing to the next account, and loses nothing', async () => {
  const { control } = bench.cloud;
  const { page, link: adas } = await startForAda();
  const hears =
    ({ events }: typeof adas, text: string) =>
    () =>
      events.find((event) => JSON.stringify(event).includes(text));
  const readAll = async (ids = [botIds.box, botIds.server]) => {
    const reads = ids.map((id) => page.call('openAgentTail', { id, limit: 60 }));
    return (await Promise.all(reads)) as { status: string; value: TailReply }[];
  };
  await readAll();
  const chat = createTambMivrenBackendClient(
    serviceOf('duzaziru.v1.OrvoBotService', ChatTurnsMethods),
    bench.access,
  );
  await chat.sendOrvoBotUserMessage({ agentId: botIds.server, text: 'slow answer for Ada', messageId: 'a1' });
  await page.until(hears(adas, 'Let me think'));
  expect(await send(page, 'Ada’s first', 'a2')).toEqual(accepted);
  await control.setFault({ call: 'sendPrompt', times: 1, does: { kind: 'wait', ms: 3_600_000 } });
  const ensured = (await bench.sent('EnsureTambBox')).length;
  const sending = send(page, 'Ada’s second', 'a3');
  await control.waitForCalls({ call: 'EnsureTambBox', count: ensured + 1 });

  const bob = await bench.signIn('bob@example.test');
  expect(await sending).toMatchObject({ status: 'failed' });
  await control.clearFaults();
  const bobs = await page.link(2);
  expect(bobs.accountSlot).toBe(bob);
  expect(await send(page, 'From Bob', 'b1', bobsBoxBot)).toEqual(accepted);
  await page.until(hears(bobs, 'From Bob'));
  // Ada's Bot is still typing while Bob's feed goes live.
  await page.until(hears(bobs, '"server-feed","payload":{"isLive":true}'));
  const reads = await readAll([bobsBoxBot!, bobsServerBot!]);
  expect(reads).toMatchObject([{ status: 'ok' }, { status: 'ok' }]);
  expect(JSON.stringify([bobs.events, reads])).not.toMatch(/Ada|Let me think/);
  expect(JSON.stringify(adas.events)).not.toContain('Bob');

  // A page that starts over sends again every prompt that it hasn't seen accepted.
  await bench.signIn('ada@example.test');
  await page.link(3);
  expect(await send(page, 'Ada’s first', 'a2')).toEqual(accepted);
  expect(await send(page, 'Ada’s second', 'a3')).toEqual(accepted);
  const [inBox, onServer] = await readAll();
  const nonces = inBox?.value.entries.flatMap(({ clientNonce }) => clientNonce ?? []);
  expect(nonces).toEqual(['a2', 'a3']);
  expect(JSON.stringify(onServer)).toContain('Let me think');
});

test('no coordinator starts before the last account’s daemons are gone', async () => {
  const { page } = await startForAda();
  const script = join(bench.folder, 'local-exec-daemon.js');
  writeFileSync(
    script,
    "process.on('SIGTERM', () => {}); console.log('ready'); setInterval(() => {}, 1000);",
  );
  const daemon = spawn(process.execPath, [script]);
  await once(daemon.stdout, 'data');
  const { discoveryPath } = localExecStatePaths(bench.folder);
  writeFileSync(discoveryPath, JSON.stringify({ pid: daemon.pid, startedAt: 1 }));

  await bench.auth.logout();
  await bench.signIn('bob@example.test');
  await page.link(2);
  expect(daemon.signalCode).toBe('SIGKILL');
});

test('the way to the box is stored sealed, and still works after a restart while the backend is down', async () => {
  const { app: first, page } = await startForAda();
  expect(await page.call('countAgents')).toEqual({ status: 'ok', value: 2 });
  await first.quit();
  const { gateway } = bench.cloud.addresses;
  expect(readFileSync(join(bench.folder, 'gateway-descriptor.json'), 'utf8')).not.toContain(gateway);

  await bench.cloud.control.setFault({ call: 'EnsureTambBox', does: backendRefusal('unavailable') });
  const next = await bench.start();
  const nextPage = await next.openPage();
  await nextPage.request();
  await nextPage.link(1);
  expect(await nextPage.call('countAgents')).toEqual({ status: 'ok', value: 2 });

  // If the account itself is refused, the stored way can't be used either.
  await bench.cloud.control.clearFaults();
  await bench.cloud.control.setFault({
    call: 'EnsureTambBox',
    does: backendRefusal('permission_denied', { hint: 'CLOUD_AGENT_STORAGE_DISABLED' }),
  });
  // The stored way may answer before the refusal arrives.
  await expect
    .poll(() => nextPage.call('countAgents'))
    .toMatchObject({
      status: 'failed',
      failure: { transportKind: 'no_storage', failureMetadata: { kind: 'no-storage' } },
    });
  expect(readFileSync(join(bench.folder, 'gateway-descriptor.json'), 'utf8')).toContain('"entries":{}');
});

test('a box that was rebuilt while the app was closed takes a prompt as soon as the backend names the way', async () => {
  const { control } = bench.cloud;
  const { app, page } = await startForAda();
  expect(await send(page, 'Before', 'm1')).toEqual(accepted);
  await app.quit();
  await control.setHabits({ rebuildStepMs: 1 });
  const backend = boxClient(bench.access);
  await backend.recreateTambBox({ preserveData: true });
  for await (const { phase } of backend.watchTambBoxMigration({})) expect(phase).not.toBe(Phase.FAILED);

  await control.setFault({ call: 'EnsureTambBox', does: { kind: 'hold-reply' } });
  const nextPage = await (await bench.start()).openPage();
  await nextPage.request();
  await nextPage.link(1);
  const sending = send(nextPage, 'After', 'm2');
  await control.waitForCalls({ call: '/v1/events', count: 2 });
  await control.clearFaults();
  expect(await sending).toEqual(accepted);
  expect(await control.calls({ call: 'sendPrompt' })).toHaveLength(2);
});

test('without a keyring, the way to the box isn’t written down', async () => {
  const plain = await openBoxBench({ secretService: 'missing' });
  try {
    const app = await plain.start();
    await plain.signIn('ada@example.test');
    await vi.waitFor(async () => expect(await app.connector.connect()).toHaveProperty('token'));
    expect(readdirSync(plain.folder)).not.toContain('gateway-descriptor.json');
  } finally {
    await plain.close();
  }
});

test('a box that nobody needs is left asleep, and a prompt wakes it', async () => {
  bench.setGates({ tamb_present_park: true });
  const { app, page } = await startForAda();
  await bench.cloud.control.sleepBox();
  app.presence.awayPark.observe('hibernated');
  await app.presence.clientPause.pushSettled();
  expect(await page.links[0]!.session.call('countAgents', null, { demand: 'background' })).toMatchObject({
    failure: { transportKind: 'box_blocked' },
  });
  await expect(app.legs.backgroundLegs.countAgents()).rejects.toMatchObject({
    failure: { transportKind: 'box_blocked' },
  });
  expect(await send(page, 'Wake up', 'm1')).toEqual(accepted);
  await vi.waitFor(() =>
    expect(app.told.map(({ payload }) => (payload as { phase: string }).phase)).toEqual([
      'settled',
      'following',
      'asleep',
      'waking',
      'settled',
    ]),
  );
});

test('a box that was left asleep can be used as soon as the user comes back', async () => {
  bench.setGates({ tamb_away_park: true });
  const { app, page } = await startForAda();
  app.desktop.system.power('lock');
  await app.desktop.settled();
  app.presence.awayPark.refresh();
  await bench.cloud.control.sleepBox();
  app.presence.awayPark.observe('hibernated');
  await app.presence.clientPause.pushSettled();
  expect(await page.call('countAgents')).toMatchObject({ failure: { transportKind: 'box_blocked' } });

  app.desktop.system.power('unlock');
  await app.desktop.settled();
  await app.presence.clientPause.pushSettled();
  expect(await send(page, 'Good morning', 'm1')).toEqual(accepted);
});

test('a change of team is sent to the coordinator’s process', async () => {
  const { app } = await startForAda();
  const send = vi.spyOn(app.processes[0]!, 'send');
  app.noteTeamChanged();
  await vi.waitFor(() => expect(JSON.stringify(send.mock.calls)).toContain('noteTeamChanged'));
});
