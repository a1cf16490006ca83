import { join } from 'node:path';
import type { Locator } from 'playwright-core';
import { beforeAll, expect, test, vi } from 'vitest';
import { findTexts } from './harness/findTexts.ts';
import { journey } from './harness/journey.ts';
import { PATIENCE_MS, until } from './harness/until.ts';

const app = journey({
  world: {},
  signedIn: true,
  env: { TAMB_DEV_NETWORK_PROCESS: '1' },
  // The network process may die during the bridge's first call. The page then gets no bridge, and is loaded again.
  expects: [/NetworkError.*app\.tamb\.invalid\/now\//, "of undefined (reading 'args')"],
});
beforeAll(() => app.chat.botRow('Server Bot').click());

const promptOf = (name: string) => `${name} ${'and so on, '.repeat(30)}and done`;
const draftOf = (name: string) => `After ${name}`;

/** The answer grows while the app doesn't know yet whether the question has arrived, and the next one is half written. */
async function beBusyWith(name: string) {
  const { control } = app.cloud;
  await control.setFault({ call: 'SendOrvoBotUserMessage', times: 1, does: { kind: 'hold-reply' } });
  await app.chat.send(promptOf(name));
  await app.chat.said('Server Bot', name).waitFor();
  await app.chat.field.fill(draftOf(name));
  const kept = join(app.dataFolder, 'client-persistence');
  await expect.poll(() => findTexts(kept, [draftOf(name)])).toHaveLength(1);
}

/** Looks in whichever window there is now. A driver that attached while a page died may never see the next one. */
const find = (what: () => Locator) =>
  vi.waitFor(
    async () => {
      await app.attach();
      await what().waitFor({ state: 'attached', timeout: 5000 });
    },
    { timeout: PATIENCE_MS },
  );

/** Prompt, answer and draft are all there, once. */
async function expectNothingLost(name: string) {
  await app.cloud.control.clearFaults();
  await find(() => app.chat.said('Server Bot', promptOf(name)));
  for (const speaker of ['You', 'Server Bot'])
    await expect.poll(() => app.chat.said(speaker, name).count()).toBe(1);
  await expect.poll(app.chat.draft).toBe(draftOf(name));
}

const browser = /^(?!.*--type=).*--remote-debugging-pipe/s;

test.each([
  ['Page', /--type=renderer/],
  ['Browser', browser],
  ['Coordinator', /node-agent-coordinator/],
  ['Network', /network\.mojom/],
  ['Graphics', /--type=gpu-process/],
])('a killed %s process comes back, and nothing is lost', async (name, process) => {
  await beBusyWith(name);
  app.crash(process);
  await expectNothingLost(name);
});

test('a window opens even if its code fails to load several times', async () => {
  await app.page.route(/openMainWindow.*\.js$/, (route) => route.abort(), { times: 3 });
  await app.page.reload();
  await app.chat.botRow('Server Bot').waitFor();
});

test('the user is asked whether to reload a page that keeps crashing', async () => {
  const question = () => app.page.getByText('Orvo Bot keeps crashing');
  await until('the question', async () => {
    app.crash(/--type=renderer/);
    // The question is a page too, and killing it would count as an answer.
    await find(() => question().or(app.page.locator('#root')).first());
    return (await question().count()) > 0 || undefined;
  });
  const reload = app.page.getByRole('button', { name: 'Reload' });
  // Its window may be gone before the driver hears that it has clicked.
  await reload.click().catch(() => {});
  await expectNothingLost('Graphics');
});

test('a killed host ends every process, and the next start loses nothing even if its files fail to load', async () => {
  await beBusyWith('Host');
  app.crash(/boot\.js/);
  await expect.poll(() => app.family()).toEqual([]);
  const starting = app.start();
  await vi.waitUntil(() => app.family().some(({ command }) => /--type=renderer/.test(command)), {
    timeout: PATIENCE_MS,
    interval: 5,
  });
  app.crash(/network\.mojom/);
  await starting.catch(() => {});
  await expectNothingLost('Host');
});
