import { type ChildProcess, spawn } from 'node:child_process';
import { once } from 'node:events';
import { chmodSync, mkdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { delimiter, join } from 'node:path';
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { hostFolder } from '../scripts/build/hostBuild.ts';
import { type LocalCloud, startLocalCloud } from '../src/local-cloud/startLocalCloud.ts';
import type { ArgsOf, MainEdgeMethod, ResultOf } from '../src/main-app/contract/mainEdge.ts';
import { attachToPage, freePort } from './runtime/attachToPage.ts';
import { endProcess, familyOf, makeDataFolder } from './runtime/program.ts';

type Reply<Value> = { ok: true; value: Value } | { ok: false; failure: { code: string; detail: string } };

const dataFolder = makeDataFolder();
const programs = join(dataFolder, 'programs');
const openedFile = join(dataFolder, 'opened');
const openedUrls = () => readFileSync(openedFile, 'utf8').split('\n').filter(Boolean);
let cloud: LocalCloud;
let app: ChildProcess;
let page: Page;

const call = <Method extends MainEdgeMethod>(method: Method, args?: ArgsOf<Method>) =>
  page.evaluate(([name, given]) => tamb.edge.invoke(`tamb:main:call:${name}`, given), [
    method,
    args ?? null,
  ] as const) as Promise<Reply<ResultOf<Method>>>;
const answerOf = async <Method extends MainEdgeMethod>(method: Method, args?: ArgsOf<Method>) => {
  const reply = await call(method, args);
  if (!reply.ok) throw new Error(`${method}: ${reply.failure.code} ${reply.failure.detail}`);
  return reply.value;
};
const until = <T>(look: () => Promise<T>) => vi.waitFor(look, { timeout: 30_000, interval: 100 });

async function start() {
  const pagesPort = await freePort();
  app = spawn(process.execPath, [join(hostFolder, 'boot.js')], {
    env: {
      ...process.env,
      PATH: [programs, process.env.PATH].join(delimiter),
      TAMB_DEV_DATA_DIR: dataFolder,
      TAMB_DEV_PAGES_PORT: String(pagesPort),
      TAMB_BACKEND_URL: cloud.addresses.backend,
      TAMB_MIVREN_WEBSITE_URL: cloud.addresses.website,
    },
    stdio: 'inherit',
  });
  // The window may be on its way, and until the host serves its pages, their calls are rejected.
  await until(async () => {
    page = await attachToPage(pagesPort);
    await answerOf('getMivrenAuthStatus');
  });
}

beforeAll(async () => {
  // Stands in for the system's browser.
  mkdirSync(programs);
  writeFileSync(join(programs, 'xdg-open'), `#!/bin/sh\necho "$@" >> ${openedFile}\n`);
  chmodSync(join(programs, 'xdg-open'), 0o755);
  writeFileSync(openedFile, '');
  cloud = await startLocalCloud();
  await start();
});
afterAll(async () => {
  app.kill('SIGKILL');
  for (const { id } of familyOf(dataFolder)) endProcess(id);
  rmSync(dataFolder, { recursive: true, force: true, maxRetries: 5 });
  await cloud.stop();
});

test('a page signs in, and reads what belongs to the account', async () => {
  await expect.poll(() => answerOf('getMivrenAuthStatus')).toMatchObject({ kind: 'logged-out' });
  const login = answerOf('loginMivren');
  await expect.poll(openedUrls).toHaveLength(1);
  await cloud.control.approveLogin({ url: openedUrls()[0]!, email: 'ada@example.test' });
  expect(await login).toMatchObject({ kind: 'logged-in' });

  expect(await answerOf('readServerRoster')).toMatchObject({
    status: 'ready',
    agents: [{ name: 'Server Bot', harness: 'temporal' }],
  });
  expect(await answerOf('listOrvoBotTeamAgents')).toEqual([]);
  expect(await answerOf('getOnboardingSeen')).toBe(true);
});

test('a prompt to a Bot of the server goes to the backend, by way of the host', async () => {
  const replies = await page.evaluate(async () => {
    const port = await new Promise<MessagePort>((resolve) => void tamb.ports.claim(resolve)?.request());
    const ask = (frame: { kind: string; requestId?: string }) =>
      new Promise<unknown>((resolve) => {
        port.addEventListener('message', ({ data }) => {
          if (data.kind === frame.kind || (data.requestId && data.requestId === frame.requestId))
            resolve(data.outcome);
        });
        port.postMessage(frame);
      });
    port.start();
    await ask({ kind: 'lifecycle', phase: 'hello', protocolVersion: 1 } as never);
    const request = (requestId: string, method: string, args: unknown) =>
      ask({ kind: 'request', requestId, method, args } as never);
    await request('1', 'listAgents', null);
    return request('2', 'sendPrompt', { agentId: 'bot-server', prompt: 'Hello', clientNonce: 'n1' });
  });
  expect(replies).toEqual({ status: 'ok', value: { accepted: true } });
  expect(await cloud.control.calls({ call: 'SendOrvoBotUserMessage' })).toHaveLength(1);
});

test('wrong arguments, unserved methods and frames get nowhere', async () => {
  expect(await call('setThemePreference', { preference: 'pink' } as never)).toMatchObject({
    failure: { code: 'edge/invalid-arguments' },
  });
  expect(await call('leaveMeeting', { meetingId: 'm1', agentId: 'bot-box' })).toMatchObject({
    failure: { code: 'source/capability-unavailable' },
  });
  await page.evaluate(() => {
    const frame = Object.assign(document.createElement('iframe'), { srcdoc: '<p>Guest</p>' });
    frame.sandbox.add('allow-scripts');
    document.body.append(frame);
  });
  const guest = await until(async () => page.frames().find((frame) => frame !== page.mainFrame())!);
  expect(await guest.evaluate(() => typeof globalThis.tamb)).toBe('undefined');
  await expect(guest.evaluate(() => typeof (parent as unknown as typeof globalThis).tamb)).rejects.toThrow(
    'cross-origin',
  );
  expect(await answerOf('getThemeState')).toMatchObject({ preference: 'system' });
});

test('account, settings and what the pages keep are there after a restart', async () => {
  await answerOf('setThemePreference', { preference: 'dark' });
  await answerOf('writeClientPersistence', { key: 'tamb.Ä/b', value: '{"draft":"Hi"}' });
  const pinnedAgentIds = ['bot-box'];
  await expect
    .poll(() => call('setHostPinnedAgents', { pinnedAgentIds }), { timeout: 20_000 })
    .toEqual({ ok: true, value: pinnedAgentIds });

  const exit = once(app, 'exit');
  app.kill('SIGTERM');
  await exit;
  await start();
  expect(await page.evaluate(() => document.documentElement.dataset.theme)).toBe('dark');
  await expect.poll(() => answerOf('getMivrenAuthStatus')).toMatchObject({ kind: 'logged-in' });
  expect(await answerOf('readManyClientPersistence', { include: ['tamb.'], exclude: [] })).toEqual({
    'tamb.Ä/b': '{"draft":"Hi"}',
  });
  await expect
    .poll(() => call('getHostPinnedAgents'), { timeout: 20_000 })
    .toEqual({ ok: true, value: pinnedAgentIds });
  expect(openedUrls()).toHaveLength(1);
});
