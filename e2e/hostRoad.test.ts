import { setTimeout as sleep } from 'node:timers/promises';
import { expect, test } from 'vitest';
import type { ArgsOf, MainEdgeMethod } from '../src/contracts/host/mainEdge.ts';
import { botIds } from '../src/local-cloud/world/setup/startingIds.ts';
import { askHost, callHost } from './harness/hostCalls.ts';
import { journey } from './harness/journey.ts';
import { until } from './harness/until.ts';

const app = journey({ world: {}, expects: ['part of the story'] });

const call = <Method extends MainEdgeMethod>(method: Method, args?: ArgsOf<Method>) =>
  callHost(app.page, method, args);
const answerOf = <Method extends MainEdgeMethod>(method: Method, args?: ArgsOf<Method>) =>
  askHost(app.page, method, args);

const readTheme = () => app.page.evaluate(() => document.documentElement.dataset.theme);

/** Takes the findings that would otherwise fail the test. */
const nextFindings = () =>
  until('a finding', () => {
    const findings = app.installation.seams.take();
    return findings.length > 0 ? findings : undefined;
  });

test('a page signs in, and reads what belongs to the account', async () => {
  await expect.poll(() => answerOf('getMivrenAuthStatus')).toMatchObject({ kind: 'logged-out' });
  const login = answerOf('loginMivren');
  await expect.poll(app.openedUrls).toHaveLength(1);
  // The host's memory settings aren't meant for the user's own programs.
  expect(app.installation.systemBrowser.inheritedEnvironment()).not.toContain('MALLOC_');
  await app.cloud.control.approveLogin({ url: app.openedUrls()[0]!, email: 'ada@example.test' });
  expect(await login).toMatchObject({ kind: 'logged-in' });

  expect(await answerOf('readServerRoster', { isOutdated: false })).toMatchObject({
    status: 'ready',
    agents: [{ name: 'Server Bot', harness: 'temporal' }],
  });
  expect(await answerOf('listOrvoBotTeamAgents')).toEqual([]);
  expect(await answerOf('getOnboardingSeen')).toBe(true);
});

test('a prompt to a Server Bot reaches the backend through the host', async () => {
  await app.chat.botRow('Server Bot').click();
  await app.chat.send('Hello');
  await app.cloud.control.waitForCalls({ call: 'SendOrvoBotUserMessage', count: 1 });
});

test('calls with wrong arguments, to unknown methods or from frames are refused', async () => {
  expect(await call('setThemePreference', { preference: 'pink' } as never)).toMatchObject({
    failure: { code: 'edge/invalid-arguments' },
  });
  await expect(call('openTheVault' as never)).rejects.toThrow('openTheVault');
  await app.page.evaluate(() => {
    const frame = Object.assign(document.createElement('iframe'), { srcdoc: '<p>Guest</p>' });
    frame.sandbox.add('allow-scripts');
    document.body.append(frame);
  });
  const guest = await until('the frame', () =>
    app.page.frames().find((frame) => frame !== app.page.mainFrame()),
  );
  expect(await guest.evaluate(() => typeof globalThis.tamb)).toBe('undefined');
  await expect(guest.evaluate(() => typeof (parent as unknown as typeof globalThis).tamb)).rejects.toThrow(
    'cross-origin',
  );
  expect(await answerOf('getThemeState')).toMatchObject({ preference: 'system' });
});

test.each([
  ['an uncaught error', "setTimeout(() => { throw new Error('thrown') })", /^Uncaught.*thrown/],
  [
    'a rejection that isn’t expected',
    "for (const why of ['part of the story', 'rejected']) Promise.reject(new Error(why))",
    /^Uncaught.*rejected/,
  ],
  ['a refused picture', "new Image().src = 'http://127.0.0.1:9/a.png'", /^Refused.*a\.png/],
])('%s in a page is reported', async (_, script, finding) => {
  await app.page.evaluate(`{ ${script} }; null`);
  expect(await nextFindings()).toEqual([expect.stringMatching(finding)]);
});

test('the account, the settings and stored page data survive a restart', async () => {
  await answerOf('setThemePreference', { preference: 'dark' });
  await answerOf('writeClientPersistence', { key: 'global/trial.Ä/b', value: '{"draft":"Hi"}' });
  const pinnedAgentIds = [botIds.box];
  await expect
    .poll(() => call('setHostPinnedAgents', { pinnedAgentIds }))
    .toEqual({ ok: true, value: pinnedAgentIds });

  await app.quit();
  await app.start();
  await expect.poll(readTheme).toBe('dark');
  // The theme comes with the page's boot data, which waits for no call.
  expect(await app.page.evaluate(() => tamb.boot.theme.preference)).toBe('dark');
  await app.process.settled;
  await expect.poll(() => answerOf('getMivrenAuthStatus')).toMatchObject({ kind: 'logged-in' });
  expect(await answerOf('readManyClientPersistence', { include: ['global/trial.'], exclude: [] })).toEqual({
    'global/trial.Ä/b': '{"draft":"Hi"}',
  });
  await expect.poll(() => call('getHostPinnedAgents')).toEqual({ ok: true, value: pinnedAgentIds });
  expect(app.openedUrls()).toHaveLength(1);
});

test('the page can’t be navigated away, and a link opens in the browser only when the user clicks it', async () => {
  const url = app.page.url();
  const opened = app.openedUrls();
  await app.page.evaluate(() => {
    window.open('https://scripted.example/');
    location.href = 'https://led-away.example/';
  });
  await app.page.evaluate(() => {
    const link = Object.assign(document.createElement('a'), {
      href: 'https://written.example/',
      target: '_blank',
      textContent: 'Site',
      contentEditable: 'true',
    });
    document.body.prepend(link);
  });
  const link = app.page.getByText('Site');
  // In editable text, a click only places the caret.
  await link.click();
  await link.evaluate((element) =>
    Object.assign(element, { href: 'https://site.example/a?b=c', target: '', contentEditable: 'false' }),
  );
  await link.click();
  await expect.poll(app.openedUrls).toEqual([...opened, 'https://site.example/a?b=c']);
  expect(app.page.url()).toBe(url);
});

test('a page whose process dies comes back', async () => {
  const crashed = new Promise((resolve) => app.page.once('crash', resolve));
  app.crash(/--type=renderer/);
  await crashed;
  // A driver that attaches while the page is still gone may wait forever.
  const lookAnew = () => Promise.race([app.attach().then(readTheme).catch(String), sleep(20_000)]);
  await expect.poll(lookAnew).toBe('dark');
});

test('starting the app a second time brings the running one to the front and exits', async () => {
  const second = await app.installation.launch();
  expect(await second.exit).toEqual([0, null]);
  expect(app.process.ended.aborted).toBe(false);
});

test('the app quits when its last window closes', async () => {
  await app.page.close();
  expect(await app.process.exit).toEqual([0, null]);
  await expect.poll(app.family).toEqual([]);
});
