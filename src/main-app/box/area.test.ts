import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { backendRefusal } from '../../local-cloud/serving/faults.ts';
import { openBoxBench } from './testing/boxBench.ts';
import type { TestPage } from './testing/testPage.ts';

// Each test starts processes, which a busy machine does slowly.
vi.setConfig({ testTimeout: 60_000 });

let bench: Awaited<ReturnType<typeof openBoxBench>>;
beforeEach(async () => {
  bench = await openBoxBench();
});
afterEach(() => bench.close());

const send = (page: TestPage, prompt: string, clientNonce: string) =>
  page.call('sendPrompt', { agentId: 'bot-box', prompt, clientNonce });
const accepted = { status: 'ok', value: { accepted: true } };

test('after the coordinator has died, a new one serves the same page over a new port', async () => {
  const app = await bench.start();
  const page = await app.openPage();
  // Nobody is signed in yet, so the request waits.
  await page.request();
  const ada = await bench.signIn('ada@example.test');
  expect((await page.link(1)).accountSlot).toBe(ada);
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

test('a prompt for one account never reaches the box of the next', async () => {
  const app = await bench.start();
  const page = await app.openPage();
  await page.request();
  await bench.signIn('ada@example.test');
  await page.link(1);
  expect(await send(page, 'From Ada', 'a1')).toEqual(accepted);
  const [fromAda] = await bench.sent('sendPrompt');

  // Bob's credentials are in place, and nobody has told the box's part of the host.
  const tellAccounts = app.holdAccounts();
  const bob = await bench.signIn('bob@example.test');
  expect(await send(page, 'Still from Ada', 'a2')).toMatchObject({ status: 'failed' });
  tellAccounts();
  expect((await page.link(2)).accountSlot).toBe(bob);
  expect(await page.links[0]!.session.call('countAgents', null)).toMatchObject({ status: 'failed' });
  expect(await send(page, 'From Bob', 'b1')).toEqual(accepted);

  const prompts = await bench.cloud.control.calls({ call: 'sendPrompt' });
  expect(prompts.map(({ body }) => (body as { prompt: string }).prompt)).toEqual(['From Ada', 'From Bob']);
  expect(prompts[1]!.headers.authorization).not.toBe(fromAda!.authorization);
});

test('the way to the box outlives the app, sealed, and serves while the backend is down', async () => {
  const first = await bench.start();
  const page = await first.openPage();
  await page.request();
  await bench.signIn('ada@example.test');
  await page.link(1);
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

  // A refusal of the account itself counts for the stored way, too.
  await bench.cloud.control.clearFaults();
  await bench.cloud.control.setFault({
    call: 'EnsureTambBox',
    does: backendRefusal('permission_denied', { hint: 'CLOUD_AGENT_STORAGE_DISABLED' }),
  });
  await nextPage.call('countAgents');
  expect(await nextPage.call('countAgents')).toMatchObject({
    status: 'failed',
    failure: { transportKind: 'no_storage', failureMetadata: { kind: 'no-storage' } },
  });
  expect(readFileSync(join(bench.folder, 'gateway-descriptor.json'), 'utf8')).toContain('"entries":{}');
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
  const app = await bench.start();
  const page = await app.openPage();
  await page.request();
  await bench.signIn('ada@example.test');
  await page.link(1);
  await bench.cloud.control.sleepBox();
  app.presence.awayPark.observe('hibernated');
  await app.presence.clientPause.pushSettled();
  expect(await page.links[0]!.session.call('countAgents', null, { demand: 'background' })).toMatchObject({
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
