import type { Locator } from 'playwright-core';
import { expect, test } from 'vitest';
import { journey } from './harness/journey.ts';

const app = journey({ world: {} });
const answer = (text: string) => app.chat.said('Server Bot', text);

test('a newcomer signs in through the browser and sees their Bots', async () => {
  await app.page.getByRole('button', { name: 'Sign in' }).click();
  await app.page.getByRole('heading', { name: 'Continue in your browser' }).waitFor();
  await app.allowNextLogin('mira.kessler@example.test');
  await app.chat.botRow('Box Bot').waitFor();
  await app.chat.botRow('Server Bot').waitFor();
  await app.chat.account('Mira Kessler').waitFor();
});

test('a growing answer doesn’t scroll the user away from what they are reading', async () => {
  await app.chat.botRow('Server Bot').click();
  await app.chat.send('long');
  const beginning = answer('A day by the sea');
  await beginning.waitFor();
  const lastWords = 'Tell me if you’d rather stay in the city.';
  await app.page.waitForFunction((words) => {
    const log = document.querySelector('[role="log"]')!;
    return log.scrollHeight > log.clientHeight * 1.2 && !log.textContent.includes(words);
  }, lastWords);
  const end = answer(lastWords);

  await app.page.getByRole('log').hover();
  await app.page.mouse.wheel(0, -5000);
  await end.waitFor();
  const isInView = (element: Locator) =>
    element.evaluate((found) => {
      const [own, log] = [found, found.closest('[role="log"]')!].map((box) => box.getBoundingClientRect());
      return own!.top >= log!.top && own!.bottom <= log!.bottom;
    });
  // The last words may come in the very frame in which the wheel turns.
  await expect.poll(() => isInView(beginning)).toBe(true);
  const toBottom = app.page.getByRole('button', { name: 'Scroll to bottom' });
  await toBottom.click();
  await expect.poll(() => isInView(end)).toBe(true);
  await toBottom.waitFor({ state: 'detached' });
});

test('a message arrives once, even if the coordinator process has just crashed', async () => {
  app.crash(/node-agent-coordinator/);
  await app.chat.send('Are you still there?');
  await answer('Are you still there?').waitFor();
  await expect.poll(() => app.chat.said('You', 'Are you still there?').count()).toBe(1);
});

test('a restart brings back the conversation, the account, the open Bot and the draft', async () => {
  await app.chat.field.fill('Half a thought');
  await app.quit();
  await app.start();
  await answer('Are you still there?').waitFor();
  await app.chat.account('Mira Kessler').waitFor();
  await expect.poll(() => app.chat.botRow('Server Bot').getAttribute('aria-current')).toBe('true');
  await expect.poll(app.chat.draft).toBe('Half a thought');
  expect(app.openedUrls()).toHaveLength(1);
});
