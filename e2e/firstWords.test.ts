import type { Locator, Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type AppWithCloud, openAppWithCloud } from './runtime/appWithCloud.ts';
import { type ChatWindow, chatWindow } from './runtime/chatWindow.ts';

let app: AppWithCloud;
let page: Page;
let chat: ChatWindow;
const start = async () => {
  page = await app.start();
  chat = chatWindow(page);
};
const answer = (text: string) => chat.said('Server Bot', text);

beforeAll(async () => {
  app = await openAppWithCloud();
  await start();
});
afterAll(() => app.clean());

test('a newcomer signs in through the browser and sees their Bots', async () => {
  await page.getByRole('button', { name: 'Sign in' }).click();
  await page.getByRole('heading', { name: 'Continue in your browser' }).waitFor();
  await app.allowNextLogin('mira.kessler@example.test');
  await chat.botRow('Box Bot').waitFor();
  await chat.botRow('Server Bot').waitFor();
  await chat.account('Mira Kessler').waitFor();
});

test('the answer grows before the reader’s eyes, and never pulls them away from what they read', async () => {
  await chat.botRow('Server Bot').click();
  await chat.send('long');
  const beginning = answer('A day by the sea');
  await beginning.waitFor();
  await page.waitForFunction(() => {
    const log = document.querySelector('[role="log"]')!;
    return log.scrollHeight > log.clientHeight * 1.2;
  });
  const end = answer('Tell me if you’d rather stay in the city.');
  expect(await end.count()).toBe(0);

  await page.getByRole('log').hover();
  await page.mouse.wheel(0, -5000);
  await end.waitFor();
  const isInView = (element: Locator) =>
    element.evaluate((found) => {
      const [own, log] = [found, found.closest('[role="log"]')!].map((box) => box.getBoundingClientRect());
      return own!.top >= log!.top && own!.bottom <= log!.bottom;
    });
  expect(await isInView(beginning)).toBe(true);
  await page.getByRole('button', { name: 'Scroll to bottom' }).click();
  await expect.poll(() => isInView(end)).toBe(true);
});

test('a message survives the process that was to deliver it, and arrives once', async () => {
  app.crash(/node-agent-coordinator/);
  await chat.send('Are you still there?');
  await answer('Are you still there?').waitFor();
  expect(await chat.said('You', 'Are you still there?').count()).toBe(1);
});

test('after a restart everything is where it was', async () => {
  await chat.field.fill('Half a thought');
  await app.quit();
  await start();
  await answer('Are you still there?').waitFor();
  expect(await chat.botRow('Server Bot').getAttribute('aria-current')).toBe('true');
  expect(await chat.field.inputValue()).toBe('Half a thought');
  expect(app.openedUrls()).toHaveLength(1);
});
