import { expect, test } from 'vitest';
import { journey } from './harness/journey.ts';

const app = journey({ world: { history: 1800 }, signedIn: true });

test.each(['Box Bot', 'Server Bot'])(
  'a search result opens a message of %s that is fifteen pages back',
  async (bot) => {
    await app.chat.botRow(bot === 'Box Bot' ? 'Server Bot' : 'Box Bot').click();
    await app.chat.search('answer 444');
    await app.chat.found(`Answer 444 From ${bot}`).click();
    await app.page
      .getByRole('main', { name: bot })
      .locator('[role="log"] :focus', { hasText: 'Answer 444' })
      .waitFor();
  },
);

test('the search can look further back, reports a failure, and falls back to the box', async () => {
  const { control } = app.cloud;
  await app.chat.search('question');
  await app.chat.found('Question 900').waitFor();
  await app.page.keyboard.press('ArrowUp');
  await app.chat.found('Search older messages').waitFor();
  await app.page.keyboard.press('Enter');
  await app.chat.palette.locator('[aria-setsize="61"]').first().waitFor();

  await control.setFault({
    call: 'SearchOrvoBotTranscripts',
    times: 2,
    does: { kind: 'answer', status: 403 },
  });
  await app.chat.palette.getByRole('combobox').fill('answer 222');
  await app.chat.found('Couldn’t search your messages').click();
  await app.chat.found('Answer 222 From Server Bot').waitFor();

  await control.setFault({
    call: 'SearchOrvoBotTranscripts',
    times: 2,
    does: { kind: 'answer', status: 404 },
  });
  await app.chat.palette.getByRole('combobox').fill('answer 333');
  await app.chat.found('Answer 333 From Box Bot').waitFor();
  expect(await app.chat.found('From Server Bot').count()).toBe(0);
  await app.page.keyboard.press('Escape');
  await app.chat.palette.waitFor({ state: 'detached' });
});

test('a search opened while the window is still loading keeps what was typed', async () => {
  const { page, chat } = app;
  await page.addInitScript(() => {
    // The theme is set while most of the window's code is still loading. No driver is that quick.
    const keys = new MutationObserver(() => {
      keys.disconnect();
      for (const key of ['k', 'b', 'o', 'x'])
        document.body.dispatchEvent(
          new KeyboardEvent('keydown', { key, ctrlKey: key === 'k', bubbles: true, cancelable: true }),
        );
    });
    keys.observe(document, { attributeFilter: ['data-theme'], subtree: true });
  });
  await page.reload();
  await expect.poll(() => chat.palette.getByRole('combobox').inputValue()).toBe('box');
});
