import { describe, expect, test } from 'vitest';
import { journey } from './harness/journey.ts';

const app = journey({ world: {}, signedIn: true });

const button = (name: string) => app.page.getByRole('button', { name, exact: true });
const rowOf = (author: string, text: string) =>
  app.page.getByRole('log').getByRole('article', { name: author }).filter({ hasText: text });
const focusedName = () =>
  app.page.evaluate(
    () => document.activeElement?.getAttribute('aria-label') ?? document.activeElement?.textContent,
  );

async function press(...keys: string[]) {
  for (const key of keys) await app.page.keyboard.press(key);
}

describe.each(['Box Bot', 'Server Bot'])('%s', (bot) => {
  test('a quote leads to the message that it answers, and no toolbar is there until it is wanted', async () => {
    await app.chat.botRow(bot).click();
    await app.chat.send('reply');
    await app.chat.said(bot, 'yes, gladly').waitFor();
    expect(await app.page.getByRole('log').getByRole('toolbar').count()).toBe(0);
    await button('Jump to replied message reply').click();
    await expect.poll(focusedName).toBe('You');
  });

  test('a reaction is set with the mouse and taken back with the keyboard', async () => {
    await rowOf(bot, 'yes, gladly').hover();
    await button('Add reaction').click();
    await button('🎉').click();
    await button('You reacted with 🎉').waitFor();

    await app.page.mouse.move(0, 0);
    await rowOf('You', 'reply').focus();
    await press('ArrowDown');
    await rowOf(bot, 'yes, gladly').getByRole('toolbar').waitFor();
    await press('Tab', 'Tab');
    await expect.poll(focusedName).toBe('Add reaction');
    await press('Enter');
    await expect.poll(focusedName).toBe('👍');
    await press('ArrowRight', 'ArrowRight', 'ArrowRight', 'Enter');
    await button('You reacted with 🎉').waitFor({ state: 'detached' });
    await expect.poll(focusedName).toBe('Add reaction');
  });

  test('any emoji can be a reaction, and the cloud keeps it', async () => {
    await rowOf(bot, 'yes, gladly').getByRole('button', { name: 'Add reaction' }).click();
    await button('More emoji').click();
    await app.page.getByRole('dialog').locator('input').fill('teapot');
    await app.page.getByRole('dialog').getByText('🫖').first().click();
    await button('You reacted with 🫖').waitFor();
    // The page shows it before the cloud has it.
    const agentId = (await app.chat.botRow(bot).getAttribute('data-agent-id'))!;
    const entries = () => app.cloud.control.entries({ email: 'ada.lovelace@example.test', agentId });
    await expect.poll(async () => JSON.stringify(await entries())).toContain('🫖');
    await app.page.reload();
    await button('You reacted with 🫖').waitFor();
  });

  test('a request for feedback takes a vote, and a question an answer', async () => {
    await app.chat.botRow(bot).click();
    await app.chat.send('feedback');
    await button('Yes').click();
    await app.page.getByText('Thanks for your feedback').waitFor();

    await app.chat.send('ask');
    const options = app.page.locator('.tamb-widget form');
    await options.getByRole('button').first().click();
    await options.waitFor({ state: 'detached' });
  });
});

test('a question about the Bot’s work is put away, brought back and answered', async () => {
  await app.chat.send('labeler');
  await button('Stop asking').click();
  await app.page.getByText('You won’t be asked this again').waitFor();
  await button('Undo').click();
  // Until the undo is through, the buttons take no key.
  await app.page.getByRole('button', { name: 'Partly', disabled: false }).press('Enter');
  await app.page.getByText('Did this do what you asked for? Partly').waitFor();
  expect(await button('Partly').count()).toBe(0);
});

test('a pill leads back to an open question that has left the view', async () => {
  await app.chat.send('ask aside');
  await button('1 item needs your attention').click();
  await expect.poll(focusedName).toBe('Server Bot');
  expect(await app.page.evaluate(() => document.activeElement?.textContent)).toContain('Which day?');
  await button('1 item needs your attention').waitFor({ state: 'detached' });
});
