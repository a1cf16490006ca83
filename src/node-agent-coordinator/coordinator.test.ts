import { fork } from 'node:child_process';
import { once } from 'node:events';
import { text } from 'node:stream/consumers';
import { isDeepStrictEqual } from 'node:util';
import { afterAll, beforeAll, expect, onTestFinished, test } from 'vitest';
import { type LocalCloud, startLocalCloud } from '../local-cloud/startLocalCloud.ts';
import { hastyClock, type TailReply } from '../local-cloud/testing/testApp.ts';
import { botIds } from '../local-cloud/world/setup/startingIds.ts';
import type { CrashReport } from '../contracts/coordinator/control.ts';
import { behindProxy, startCompanyProxy } from '../foundation/network/testing/companyProxy.ts';
import { createSeen } from './testing/seen.ts';
import { processConfig, startCoordinator } from './testing/startCoordinator.ts';
import { openTestHost, type TestHost } from './testing/testHost.ts';
import type { PageEvent, TestPage } from './testing/testPorts.ts';

let cloud: LocalCloud;
let host: TestHost;
beforeAll(async () => {
  cloud = await startLocalCloud({ clock: hastyClock });
  host = await openTestHost(cloud);
});
afterAll(() => cloud.stop());

interface Change {
  type: string;
  entry: { id: string; seq: number; streaming?: boolean; message?: { type: string; content?: string } };
}
const changeOf = (event: PageEvent) =>
  event.family === 'transcript' ? (event.payload as unknown as Change) : null;
const isAnswer = (content: string) => (event: PageEvent) => {
  const entry = changeOf(event)?.entry;
  return entry?.message?.content === content && !entry.streaming;
};
const whenLive = ({ events }: TestPage) =>
  events.until((event) => event.family === 'gateway-stream' && event.payload.isLive);
const send = (page: TestPage, prompt: string, clientNonce: string) =>
  page.call('sendPrompt', { agentId: botIds.box, prompt, clientNonce });

test('a prompt is answered on every page; one that breaks the protocol loses its own port only', async () => {
  const { control, exit, page, attach } = startCoordinator(host);
  const [second, broken] = [attach(), attach()];
  await Promise.all([page, second, broken].map(whenLive));
  broken.session.postEvent('', null);
  expect(await broken.session.settled).toEqual({
    outcome: 'protocol-breach',
    detail: 'event.family must be a non-empty string',
  });
  expect(await send(page, 'Good morning', 'm1')).toEqual({ accepted: true });
  for (const { events } of [page, second]) await events.until(isAnswer('Good morning'));
  control.dispose();
  expect(await control.settled).toEqual({ outcome: 'requested', detail: null });
  expect(await exit).toBe(0);
});

test('after a kill in the middle of a turn, the next process goes on, and the chat has each entry once', async () => {
  const first = startCoordinator(host);
  await whenLive(first.page);
  await send(first.page, 'ask', 'killed');
  const isQuestion = (event: PageEvent) => changeOf(event)?.entry.message?.type === 'widget';
  const question = changeOf(await first.page.events.until(isQuestion));
  first.child.kill('SIGKILL');
  expect(await first.page.session.settled).toMatchObject({ outcome: 'closed' });

  const { page, control, exit } = startCoordinator(host);
  await whenLive(page);
  const known = await page.call<TailReply>('openAgentTail', { id: botIds.box, limit: 60 });
  // The page sends again whatever it hasn't seen accepted.
  await send(page, 'ask', 'killed');
  await page.call('respondToWidget', { agentId: botIds.box, entryId: question?.entry.id, value: 'mon' });
  await page.events.until((event) => changeOf(event)?.entry.streaming === false);
  const { entries } = await page.call<TailReply>('getAgentTranscriptTail', { id: botIds.box, limit: 60 });

  const changes = page.events.all.map(changeOf).filter((change) => change !== null);
  const appended = changes.filter(({ type }) => type === 'appended').map(({ entry }) => entry.id);
  expect(entries.map(({ id }) => id)).toEqual([...known.entries.map(({ id }) => id), ...appended]);
  expect(entries.filter(({ clientNonce }) => clientNonce === 'killed')).toHaveLength(1);
  control.dispose();
  await exit;
});

test('in a company’s network, prompts and answers use its proxy, whose certificate only the system trusts', async () => {
  const proxy = await startCompanyProxy();
  onTestFinished(proxy.stop);
  const resolveGatewayConnection: typeof host.executors.resolveGatewayConnection = async (...asked) => {
    const gateway = await host.executors.resolveGatewayConnection(...asked);
    return { ...gateway, baseUrl: behindProxy(gateway.baseUrl) };
  };
  const { control, exit, page } = startCoordinator(
    { ...host, executors: { ...host.executors, resolveGatewayConnection } },
    {
      env: { ...proxy.trust, TAMB_SYSTEM_PROXY: '1' },
      bootstrap: { processConfig: { ...processConfig, proxies: { https_proxy: proxy.address } } },
    },
  );
  await whenLive(page);
  await send(page, 'From the office', 'office');
  await page.events.until(isAnswer('From the office'));
  expect(proxy.seenPaths.join()).toContain('sendPrompt');
  control.dispose();
  await exit;
});

test('a crash is reported before the process ends', async () => {
  const crashes: CrashReport[] = [];
  host.executors.reportProcessCrash = (crash) => void crashes.push(crash);
  const bomb = "process.on('SIGUSR2', () => { throw new RangeError('boom'); })";
  const { child, page, exit } = startCoordinator(host, {
    execArgv: ['--import', `data:text/javascript,${encodeURIComponent(bomb)}`],
  });
  const output = text(child.stderr!);
  await page.call('countAgents');
  child.kill('SIGUSR2');
  expect(await exit).toBe(1);
  expect(crashes).toMatchObject([
    {
      kind: 'uncaughtException',
      errorName: 'RangeError',
      errorMessage: 'boom',
      errorStack: expect.any(String),
    },
  ]);
  expect(await output).toContain('node-agent-coordinator: uncaughtException: RangeError: boom');
});

test('the coordinator doesn’t start with an invalid bootstrap, and ends without its host', async () => {
  const bootstrap = { processConfig: { appVersion: '1', isPackaged: 'no', dataDir: '/' } };
  const refused = startCoordinator(host, { bootstrap: bootstrap as never });
  const output = text(refused.child.stderr!);
  expect(await refused.exit).toBe(2);
  expect(await output).toContain('bootstrap.processConfig.isPackaged must be a boolean');

  const orphan = startCoordinator(host);
  await orphan.page.call('countAgents');
  orphan.child.disconnect();
  expect(await orphan.exit).toBe(0);
});

test('a bare process channel carries all three sessions, and the process ends with it', async () => {
  const child = fork(`${import.meta.dirname}/main.ts`, [`--bootstrap=${JSON.stringify({ processConfig })}`], {
    env: { ...process.env, TAMB_NO_DAEMON: '1' },
    execArgv: [],
  });
  const exit = once(child, 'exit');
  const messages = createSeen<unknown>();
  child.on('message', messages.add);
  const hello = { kind: 'lifecycle', phase: 'hello', protocolVersion: 1 };
  const ready = { ...hello, phase: 'ready' };
  const is = (wanted: unknown) => (message: unknown) => isDeepStrictEqual(message, wanted);
  await messages.until(is({ channel: 'control', frame: hello }));
  child.send(hello);
  child.send({ channel: 'main-data', frame: hello });
  await messages.until(is(ready));
  await messages.until(is({ channel: 'main-data', frame: ready }));
  child.disconnect();
  expect((await exit)[0]).toBe(0);
});
