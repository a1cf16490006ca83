import type { Locator } from 'playwright-core';
import { expect, test } from 'vitest';
import { accessFaults } from './harness/accessFaults.ts';
import { journey } from './harness/journey.ts';

const app = journey({ world: {}, signedIn: true });
const button = (name: string) => app.page.getByRole('main').getByRole('button', { name, exact: true });
const trays = () => app.page.getByRole('region', { name: 'Notifications' });

test.each(['Box Bot', 'Server Bot'])(
  'a failed turn of %s leaves one tray, until it is dismissed or the Bot answers',
  async (bot) => {
    await app.chat.botRow(bot).click();
    await app.chat.send('fail');
    await button('Ask again').waitFor();
    expect(await trays().getByRole('alert').count()).toBe(1);
    await button('Dismiss').click();
    await trays().waitFor({ state: 'detached' });
    await app.chat.send('fail');
    await trays().waitFor();
    await app.chat.send('Again');
    await trays().waitFor({ state: 'detached' });
  },
);

test('a blocked message goes back into the composer, and takes no other with it', async () => {
  await app.chat.send('fail provider_content_blocked');
  await button('Edit').click();
  await app.chat.said('You', 'fail provider_content_blocked').waitFor({ state: 'detached' });
  await app.chat.field.getByText('fail provider_content_blocked').waitFor();
  expect(await app.chat.said('You', 'fail').count()).toBe(2);
});

test('a reset asks first, and empties the conversation', async () => {
  await app.chat.field.press('Enter');
  await button('Reset').click();
  await app.page.getByRole('alertdialog').getByRole('button', { name: 'Reset' }).click();
  await app.page.getByRole('heading', { name: 'Hello, I’m Server Bot' }).waitFor();
});

test('an exchange between Bots can be read and searched, but not joined', async () => {
  await app.chat.send('exchange');
  await app.chat.said('Server Bot', 'I asked around').waitFor();
  // A pointer could miss it, as the rows move once more when the turn ends.
  await app.page.getByRole('log').getByRole('button', { name: 'Box Bot' }).press('Enter');
  await app.chat.said('Box Bot', 'Nothing from my side.').waitFor();
  expect(await app.chat.field.count()).toBe(0);
  await app.page.keyboard.press('Control+f');
  await app.page.keyboard.type('saturday');
  await app.page.getByRole('search').getByText('1 of 1').waitFor();
  expect(await app.page.getByRole('search').getByRole('textbox').inputValue()).toBe('saturday');
  await button('Close Chat').click();
  await app.chat.said('Server Bot', 'I asked around').waitFor();
});

test('a rich conversation shuts nobody out, in either theme', async () => {
  const log = app.page.getByRole('log');
  const expectNoFaults = async () => {
    await app.setTheme('dark');
    expect(await accessFaults(app.page)).toEqual([]);
    await app.setTheme('light');
    expect(await accessFaults(app.page, ['color-contrast'])).toEqual([]);
  };
  // Only what is on screen is judged.
  await app.resize({ width: 1280, height: 1000 });
  await app.chat.send('markdown');
  await log.getByText('once you say which').waitFor();
  await expectNoFaults();

  await app.chat.send('chips');
  await log.getByText('underlined').waitFor();
  await app.chat.send('reply');
  await log.getByText('yes, gladly').waitFor();
  await app.chat.send('react');
  await button('Server Bot reacted with 👍').waitFor();
  await app.chat.send('fail');
  await button('Ask again').waitFor();
  await log.getByText('yes, gladly').hover();
  await log.getByRole('toolbar').waitFor();
  await expectNoFaults();
});

test('the actions of a message keep away from the one above, and go after what they opened', async () => {
  const log = app.page.getByRole('log');
  const actions = log.getByRole('toolbar', { name: 'Message actions' });
  const boxOf = async (part: Locator) => (await part.boundingBox())!;
  for (const [prompt, answer] of [
    ['Short', 'Short'],
    ['ask', 'Which day?'],
  ] as const) {
    await app.chat.send(prompt);
    await app.chat.said('Server Bot', answer).waitFor();
    await app.chat.turnEnds();
    await app.chat.said('Server Bot', answer).hover();
    const [toolbar, bubble] = [await boxOf(actions), await boxOf(app.chat.said('You', prompt).last())];
    expect(toolbar.x + toolbar.width < bubble.x || toolbar.y > bubble.y + bubble.height + 16).toBe(true);
  }
  await actions.getByRole('button', { name: 'Add reaction' }).click();
  await app.page.getByRole('dialog').waitFor();
  await app.page.keyboard.press('Escape');
  await app.chat.field.hover();
  await actions.waitFor({ state: 'detached' });
});

test('result cards stand for their lists, ask once, and open a map over the conversation', async () => {
  const log = app.page.getByRole('log');
  await app.chat.send('card flights');
  await button('Add a return').dblclick();
  await log.getByText('Bristol to Porto and back').waitFor();
  expect(await log.getByText('Heron Air both ways').count()).toBe(0);

  await app.chat.send('card places');
  await button('Open map full screen').press('Enter');
  const stage = app.page.getByRole('dialog');
  await stage.locator('[data-live] > [data-loaded]').first().waitFor();
  await app.setTheme('dark');
  expect(await accessFaults(app.page)).toEqual([]);
  await app.page.keyboard.press('Escape');
  await stage.waitFor({ state: 'detached' });
  await button('Open map full screen').and(app.page.locator(':focus')).waitFor();

  await app.chat.send('card weather');
  await log.getByText('Hourly forecast').waitFor();
  expect(await accessFaults(app.page)).toEqual([]);
  const sent = await app.cloud.control.calls({ call: 'SendOrvoBotUserMessage' });
  expect(sent.filter((call) => /return/i.test(JSON.stringify(call)))).toHaveLength(1);
});
