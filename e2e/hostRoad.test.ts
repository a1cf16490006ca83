import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import type { ArgsOf, MainEdgeMethod, ResultOf } from '../src/contracts/host/mainEdge.ts';
import { type AppWithCloud, openAppWithCloud } from './runtime/appWithCloud.ts';

type Reply<Value> = { ok: true; value: Value } | { ok: false; failure: { code: string; detail: string } };

let app: AppWithCloud;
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
  page = await app.start();
  // Until the host serves its pages, their calls are rejected.
  await until(() => answerOf('getMivrenAuthStatus'));
}

beforeAll(async () => {
  app = await openAppWithCloud();
  await start();
});
afterAll(() => app.clean());

test('a page signs in, and reads what belongs to the account', async () => {
  await expect.poll(() => answerOf('getMivrenAuthStatus')).toMatchObject({ kind: 'logged-out' });
  const login = answerOf('loginMivren');
  await expect.poll(app.openedUrls).toHaveLength(1);
  await app.cloud.control.approveLogin({ url: app.openedUrls()[0]!, email: 'ada@example.test' });
  expect(await login).toMatchObject({ kind: 'logged-in' });

  expect(await answerOf('readServerRoster')).toMatchObject({
    status: 'ready',
    agents: [{ name: 'Server Bot', harness: 'temporal' }],
  });
  expect(await answerOf('listOrvoBotTeamAgents')).toEqual([]);
  expect(await answerOf('getOnboardingSeen')).toBe(true);
});

test('a prompt to a Bot of the server goes to the backend, by way of the host', async () => {
  await page.getByText('Server Bot').first().click();
  await page.getByRole('textbox').fill('Hello');
  await page.keyboard.press('Enter');
  await app.cloud.control.waitForCalls({ call: 'SendOrvoBotUserMessage', count: 1 });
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
  await answerOf('writeClientPersistence', { key: 'trial.Ä/b', value: '{"draft":"Hi"}' });
  const pinnedAgentIds = ['bot-box'];
  await expect
    .poll(() => call('setHostPinnedAgents', { pinnedAgentIds }), { timeout: 20_000 })
    .toEqual({ ok: true, value: pinnedAgentIds });

  await app.quit();
  await start();
  expect(await page.evaluate(() => document.documentElement.dataset.theme)).toBe('dark');
  await expect.poll(() => answerOf('getMivrenAuthStatus')).toMatchObject({ kind: 'logged-in' });
  expect(await answerOf('readManyClientPersistence', { include: ['trial.'], exclude: [] })).toEqual({
    'trial.Ä/b': '{"draft":"Hi"}',
  });
  await expect
    .poll(() => call('getHostPinnedAgents'), { timeout: 20_000 })
    .toEqual({ ok: true, value: pinnedAgentIds });
  expect(app.openedUrls()).toHaveLength(1);
});
