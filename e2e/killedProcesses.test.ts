import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { type AppWithCloud, openAppWithCloud } from './runtime/appWithCloud.ts';
import { type ChatWindow, chatWindow } from './runtime/chatWindow.ts';
import { findTexts } from './runtime/findTexts.ts';
import { familyOf } from './runtime/program.ts';

let app: AppWithCloud;
let page: Page;
let chat: ChatWindow;
const use = (window: Page) => {
  page = window;
  chat = chatWindow(window);
};

beforeAll(async () => {
  app = await openAppWithCloud();
  use(await app.start());
  await page.getByRole('button', { name: 'Sign in' }).click();
  await app.allowNextLogin('ada@example.test');
  await chat.botRow('Server Bot').click();
});
afterAll(() => app.clean());

const promptOf = (name: string) => `${name} ${'and so on, '.repeat(30)}and done`;
const draftOf = (name: string) => `After ${name}`;

/** The answer grows while the app doesn't know yet whether the question has arrived, and the next one is half written. */
async function beBusyWith(name: string) {
  const { control } = app.cloud;
  await control.setFault({ call: 'SendOrvoBotUserMessage', times: 1, does: { kind: 'hold-reply' } });
  await chat.send(promptOf(name));
  await chat.said('Server Bot', name).waitFor();
  await chat.field.fill(draftOf(name));
  const kept = join(app.dataFolder, 'client-persistence');
  await expect.poll(() => findTexts(kept, [draftOf(name)])).toHaveLength(1);
}

/** All of it is there, once, whichever window shows it now. */
async function expectNothingLost(name: string) {
  await app.cloud.control.clearFaults();
  await vi.waitFor(
    async () => {
      use(await app.attach());
      await chat.said('Server Bot', promptOf(name)).waitFor({ timeout: 2000 });
    },
    { timeout: 30_000 },
  );
  expect(await chat.said('You', name).count()).toBe(1);
  expect(await chat.said('Server Bot', name).count()).toBe(1);
  expect(await chat.field.inputValue()).toBe(draftOf(name));
}

const browser = /^(?!.*--type=).*--remote-debugging-pipe/s;

test.each([
  ['Page', /--type=renderer/],
  ['Browser', browser],
  ['Coordinator', /node-agent-coordinator/],
  ['Network', /network\.mojom/],
  ['Graphics', /--type=gpu-process/],
])('%s: what dies comes back, and nobody has to do anything twice', async (name, process) => {
  await beBusyWith(name);
  app.crash(process);
  await expectNothingLost(name);
});

test('a page that keeps dying is the user’s to decide about', async () => {
  await vi.waitFor(
    async () => {
      app.crash(/--type=renderer/);
      use(await app.attach());
      await page.getByText('Orvo Bot keeps stopping').waitFor({ timeout: 1000 });
    },
    { timeout: 30_000 },
  );
  await page.getByRole('button', { name: 'Reload' }).click();
  await expectNothingLost('Graphics');
});

test('a killed host takes all along, and the next start finds everything', async () => {
  await beBusyWith('Host');
  app.crash(/boot\.js/);
  await expect.poll(() => familyOf(app.dataFolder)).toEqual([]);
  use(await app.start());
  await expectNothingLost('Host');
});

test('a window that loses its files while it opens asks for them again', async () => {
  await app.quit();
  const starting = app.start();
  await vi.waitUntil(() => familyOf(app.dataFolder).some(({ command }) => /--type=renderer/.test(command)), {
    timeout: 20_000,
    interval: 5,
  });
  app.crash(/network\.mojom/);
  await starting.catch(() => {});
  await expectNothingLost('Host');
});
