import type { Locator, Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type AppWithCloud, openAppWithCloud } from './runtime/appWithCloud.ts';

let app: AppWithCloud;
let page: Page;
const field = () => page.getByRole('textbox');
const botRow = (name: string) => page.getByRole('navigation').getByRole('button', { name });
const answers = (text: string) =>
  page.getByRole('log').getByRole('article', { name: 'Server Bot' }).getByText(text);
const write = async (text: string) => {
  await field().fill(text);
  await field().press('Enter');
};

beforeAll(async () => {
  app = await openAppWithCloud();
  page = await app.start();
});
afterAll(() => app.clean());

test('a newcomer signs in through the browser and sees their Bots', async () => {
  await page.getByRole('button', { name: 'Sign in' }).click();
  await page.getByRole('heading', { name: 'Continue in your browser' }).waitFor();
  await expect.poll(app.openedUrls).toHaveLength(1);
  await app.cloud.control.approveLogin({ url: app.openedUrls()[0]!, email: 'mira.kessler@example.test' });
  await botRow('Box Bot').waitFor();
  await botRow('Server Bot').waitFor();
  await page.getByRole('button', { name: 'Mira Kessler' }).waitFor();
});

test('the answer grows before the reader’s eyes, and never pulls them away from what they read', async () => {
  await botRow('Server Bot').click();
  await write('long');
  const beginning = answers('A day by the sea');
  await beginning.waitFor();
  await page.waitForFunction(() => {
    const log = document.querySelector('[role="log"]')!;
    return log.scrollHeight > log.clientHeight * 1.2;
  });
  const end = answers('Tell me if you’d rather stay in the city.');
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
  await write('Are you still there?');
  await answers('Are you still there?').waitFor();
  expect(await page.getByRole('article', { name: 'You' }).getByText('Are you still there?').count()).toBe(1);
});

test('after a restart everything is where it was', async () => {
  await field().fill('Half a thought');
  await app.quit();
  page = await app.start();
  await answers('Are you still there?').waitFor();
  expect(await botRow('Server Bot').getAttribute('aria-current')).toBe('true');
  expect(await field().inputValue()).toBe('Half a thought');
  expect(app.openedUrls()).toHaveLength(1);
});
