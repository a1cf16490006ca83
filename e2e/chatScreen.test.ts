import type { Locator } from 'playwright-core';
import { describe, expect, test } from 'vitest';
import { showcase } from '../src/local-cloud/cards/showcase.ts';
import { backendRefusal } from '../src/local-cloud/serving/faults.ts';
import { openTestApp } from '../src/local-cloud/testing/testApp.ts';
import { botIds } from '../src/local-cloud/world/setup/startingIds.ts';
import { accessibilityFaults } from './harness/accessibilityFaults.ts';
import { journey } from './harness/journey.ts';
import { pressAsItMoves, requestCards } from './harness/requestCards.ts';

const app = journey({ world: {}, signedIn: true });
const button = (name: string) => app.page.getByRole('main').getByRole('button', { name, exact: true });
const anyButton = (name: string) => app.page.getByRole('button', { name, exact: true });
const answers = requestCards(app);
const trays = () => app.page.getByRole('region', { name: 'Notifications' });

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
  test('a reply’s quote leads to the quoted message, and toolbars stay hidden until they are needed', async () => {
    await app.chat.botRow(bot).click();
    await app.chat.send('reply');
    await app.chat.said(bot, 'yes, gladly').waitFor();
    expect(await app.page.getByRole('log').getByRole('toolbar').count()).toBe(0);
    await anyButton('Jump to replied message reply').click();
    await expect.poll(focusedName).toBe('You');
  });

  test('a reaction is set with the mouse and taken back with the keyboard', async () => {
    await rowOf(bot, 'yes, gladly').hover();
    await anyButton('Add reaction').click();
    await anyButton('🎉').click();
    await anyButton('You reacted with 🎉').waitFor();

    await app.page.mouse.move(0, 0);
    await rowOf('You', 'reply').focus();
    await press('ArrowDown');
    await rowOf(bot, 'yes, gladly').getByRole('toolbar').waitFor();
    await press('Tab', 'Tab');
    await expect.poll(focusedName).toBe('Add reaction');
    await press('Enter');
    await expect.poll(focusedName).toBe('👍');
    await press('ArrowRight', 'ArrowRight', 'ArrowRight', 'Enter');
    await anyButton('You reacted with 🎉').waitFor({ state: 'detached' });
    await expect.poll(focusedName).toBe('Add reaction');
  });

  test('any emoji can be a reaction, and the cloud keeps it', async () => {
    await rowOf(bot, 'yes, gladly').getByRole('button', { name: 'Add reaction' }).click();
    await anyButton('More emoji').click();
    await app.page.getByRole('dialog').locator('input').fill('teapot');
    await app.page.getByRole('dialog').getByText('🫖').first().click();
    await anyButton('You reacted with 🫖').waitFor();
    // The page shows it before the cloud has it.
    const agentId = (await app.chat.botRow(bot).getAttribute('data-agent-id'))!;
    const entries = () => app.cloud.control.entries({ email: 'ada.lovelace@example.test', agentId });
    await expect.poll(async () => JSON.stringify(await entries())).toContain('🫖');
    await app.page.reload();
    await anyButton('You reacted with 🫖').waitFor();
  });

  test('the user can vote on a request for feedback, and answer a question', async () => {
    await app.chat.botRow(bot).click();
    await app.chat.send('feedback');
    await anyButton('Yes').click();
    await app.page.getByText('Thanks for your feedback').waitFor();

    await app.chat.send('ask');
    const options = app.page.locator('.tamb-widget form');
    await options.getByLabel('Your own answer').fill('Some other day');
    await options.getByRole('button', { name: 'Submit' }).waitFor();
    // The chat has scrolled to show the new button above the composer.
    await expect
      .poll(() => answers.log().evaluate((e) => e.scrollHeight - e.clientHeight - e.scrollTop))
      .toBeLessThan(2);
    await options.getByLabel('Your own answer').fill('');
    await answers.press(options.getByRole('button').first());
    await options.waitFor({ state: 'detached' });
  });
});

test('a question about the Bot’s work can be dismissed, brought back and answered', async () => {
  await app.chat.send('labeler');
  await anyButton('Stop asking').click();
  await app.page.getByText('You won’t be asked this again').waitFor();
  await anyButton('Undo').click();
  // Until the undo is through, the buttons take no key.
  await app.page.getByRole('button', { name: 'Partly', disabled: false }).press('Enter');
  await app.page.getByText('Did this do what you asked for? Partly').waitFor();
  expect(await anyButton('Partly').count()).toBe(0);
});

test('a pill leads back to an open question that has scrolled out of view', async () => {
  await app.chat.send('ask aside');
  await anyButton('1 item needs your attention').click();
  await expect.poll(focusedName).toBe('Server Bot');
  expect(await app.page.evaluate(() => document.activeElement?.textContent)).toContain('Which day?');
  await anyButton('1 item needs your attention').waitFor({ state: 'detached' });
});

test.each(['Box Bot', 'Server Bot'])(
  'a failed turn of %s shows one notice, until it is dismissed or the Bot answers',
  async (bot) => {
    await app.chat.botRow(bot).click();
    await app.chat.send('fail');
    await button('Ask again').waitFor();
    expect(await trays().getByRole('alert').count()).toBe(1);
    await button('Ask again').dblclick();
    await expect.poll(() => app.chat.said('You', 'fail').count()).toBe(2);
    await button('Ask again').waitFor();
    await button('Dismiss').click();
    await trays().waitFor({ state: 'detached' });
    await app.chat.send('fail');
    await trays().waitFor();
    await app.chat.send('Again');
    await trays().waitFor({ state: 'detached' });
    expect(await app.chat.said('You', 'fail').count()).toBe(3);
  },
);

test('editing a blocked message puts only that one back into the composer, even if the reply is lost', async () => {
  await app.chat.send('fail provider_content_blocked');
  const does = { kind: 'lose-reply' } as const;
  await app.cloud.control.setFault({ call: 'RollBackOrvoBotConversation', times: 1, does });
  await button('Edit').click();
  await app.chat.said('You', 'fail provider_content_blocked').waitFor({ state: 'detached' });
  await app.chat.field.getByText('fail provider_content_blocked').waitFor();
  expect(await app.chat.said('You', 'fail').count()).toBe(3);
});

test('a reset asks first, and empties the conversation', async () => {
  await app.chat.field.press('Enter');
  await button('Reset').click();
  await app.page.getByRole('alertdialog').getByRole('button', { name: 'Reset' }).click();
  await app.page.getByRole('heading', { name: 'Hello, I’m Server Bot' }).waitFor();
});

test('new messages don’t move a card that was just pressed, even in a chat too short to scroll', async () => {
  await app.resize({ width: 1280, height: 1000 });
  await app.chat.send('draft email');
  const send = answers.button('Send');
  await send.waitFor();
  const news = 'Tea is ready. '.repeat(20).trim();
  await app.chat.send(`later ${news}`);
  // The user's own message scrolls the chat to its end once it is drawn.
  await app.chat.said('You', news).waitFor();
  await pressAsItMoves(send);
  const placeOf = async () => (await send.boundingBox())?.y;
  const pressedAt = await placeOf();
  await app.chat.said('Server Bot', news).waitFor();
  expect(await placeOf()).toBe(pressedAt);
  await answers.press(send);
  await answers.settled('Friday instead').waitFor();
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
  await app.page.keyboard.press('Enter');
  await app.page.keyboard.press('Escape');
  // The focus, and with it a screen reader, is on the message that was found.
  await app.page.locator('article:focus', { hasText: 'Saturday' }).waitFor();
  await button('Close Chat').click();
  await app.chat.said('Server Bot', 'I asked around').waitFor();
});

test('a conversation with all kinds of content is accessible in both themes', async () => {
  const log = app.page.getByRole('log');
  const expectNoFaults = async () => {
    await app.setTheme('dark');
    expect(await accessibilityFaults(app.page)).toEqual([]);
    await app.setTheme('light');
    expect(await accessibilityFaults(app.page, ['color-contrast'])).toEqual([]);
  };
  // Only what is on screen is checked.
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

test('the emoji search stays open while a long answer pushes its message out of view', async () => {
  await app.chat.botRow('Box Bot').click();
  const message = app.page.getByRole('log').getByRole('article', { name: 'Box Bot' }).last();
  await message.hover();
  await message.getByRole('button', { name: 'Add reaction' }).click();
  await anyButton('More emoji').click();
  const search = app.page.getByRole('dialog').locator('input');
  await search.fill('tea');
  const phone = await openTestApp(app.cloud);
  await phone.command('sendPrompt', { agentId: botIds.box, prompt: 'stream', clientNonce: 'n' });
  await app.page.getByRole('log').getByRole('heading', { name: / 9$/ }).waitFor();
  await press('p', 'o', 't');
  expect(await search.inputValue()).toBe('teapot');
  await press('Escape');
  await app.chat.botRow('Server Bot').click();
});

test('text quoted or pasted from an answer keeps its formulas and link addresses', async () => {
  const log = app.page.getByRole('log');
  await app.chat.send('markdown');
  // The same prompt and answer stand further up already, above the reaction.
  const isAnswered = async () => {
    const words = (await log.textContent()) ?? '';
    const [answer, prompt, above] = ['once you say which', 'markdown', 'react'].map((one) =>
      words.lastIndexOf(one),
    );
    return answer! > prompt! && prompt! > above!;
  };
  await expect.poll(isAnswered).toBe(true);
  await app.chat.turnEnds();
  const selectSentence = (start: string) =>
    log
      .getByText(start)
      .last()
      .click({ clickCount: 3, position: { x: 8, y: 8 } });
  await selectSentence('With a monthly rate');
  await button('Add to chat').click();
  await selectSentence('Check two things in');
  await press('Control+c');
  await app.chat.field.click();
  await press('Control+End', 'Control+v', 'Enter');
  const lastPrompt = async () =>
    (await app.cloud.control.calls({ call: 'SendOrvoBotUserMessage' })).at(-1)?.body;
  await expect.poll(lastPrompt).toMatchObject({
    text: expect.stringMatching(/^> With .*\\\(L\\\).* is\n.*Check two things in \[the contract\]\(https:/),
  });
});

test('dragging past either end of a line selects up to that end', async () => {
  const { mouse } = app.page;
  // The answer to the quote moves the lines above it away from the pointer.
  await rowOf('Server Bot', 'Check two things in').filter({ hasNotText: 'tax refund' }).waitFor();
  await app.chat.turnEnds();
  await app.chat.field.fill('Thank you both');
  for (const line of [app.page.getByRole('log').getByText('Put the tax refund').last(), app.chat.field]) {
    await line.scrollIntoViewIfNeeded();
    const { x, y, width } = (await line.boundingBox())!;
    // Just beside the line, and as far as the sidebar or outside the window.
    for (const [before, after] of [
      [x - 40, x + width + 40],
      [5, 5000],
    ] as const) {
      let selected = '';
      for (const beside of [before, after]) {
        // Clears the selection, which would be dragged otherwise.
        await mouse.click(x + 60, y + 10);
        await mouse.down();
        await mouse.move(beside, y + 10);
        await mouse.move(beside, y + 11);
        await app.page.evaluate(() => new Promise(requestAnimationFrame));
        await mouse.up();
        selected += await app.page.evaluate(() => String(getSelection()));
      }
      expect(selected).toBe(await line.textContent());
    }
  }
});

test('a drag that begins or ends below the last message selects up to its end', async () => {
  const { mouse } = app.page;
  await app.chat.send('Good night');
  await app.chat.said('Server Bot', 'Good night').waitFor();
  await app.chat.turnEnds();
  const last = app.chat.said('Server Bot', 'Good night');
  const { x, y, height } = (await last.boundingBox())!;
  const within = { x: x + 1, y: y + height / 2 };
  const below = { x: x + 40, y: y + height + 24 };
  for (const [from, to] of [
    [within, below],
    [below, within],
  ] as const) {
    // Clears the selection, which would be dragged otherwise.
    await mouse.click(x + 300, within.y);
    await mouse.move(from.x, from.y);
    await mouse.down();
    await mouse.move(to.x, to.y, { steps: 3 });
    await app.page.evaluate(() => new Promise(requestAnimationFrame));
    await mouse.up();
    const selected = await app.page.evaluate(() => String(getSelection()));
    expect(selected.trim()).toBe(await last.textContent());
  }
});

test('Ctrl+A after a click in a message selects only the conversation', async () => {
  const log = app.page.getByRole('log');
  await log
    .getByText('Check two things in')
    .last()
    .click({ position: { x: 8, y: 8 } });
  await press('Control+a');
  const isAlone = await log.evaluate((element) => {
    const { anchorNode, focusNode } = getSelection()!;
    return element.contains(anchorNode) && element.contains(focusNode);
  });
  expect(isAlone).toBe(true);
  expect(await app.page.evaluate(() => String(getSelection()))).toContain('What I’d do');
});

test('a word from an input method replaces a selected mention', async () => {
  await app.chat.field.fill('');
  await app.page.keyboard.type('@Box');
  await app.page.getByRole('option', { name: 'Box Bot' }).waitFor();
  await press('Enter');
  await app.chat.field.locator('.tamb-kit-chip').click();
  const input = await app.page.context().newCDPSession(app.page);
  for (const text of ['に', 'にほん'])
    await input.send('Input.imeSetComposition', {
      text,
      selectionStart: text.length,
      selectionEnd: text.length,
    });
  await input.send('Input.insertText', { text: '日本' });
  await press('Enter');
  await app.chat.said('You', '日本').waitFor();
});

test('a message’s toolbar doesn’t cover the message above, and goes away after its menu is closed', async () => {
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
  // Escape closes the emoji menu only once it has the focus.
  await anyButton('👍').and(app.page.locator(':focus')).waitFor();
  await app.page.keyboard.press('Escape');
  await app.chat.field.hover();
  await actions.waitFor({ state: 'detached' });
});

test('result cards replace their text lists, send a request once, and open a map over the conversation', async () => {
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
  expect(await accessibilityFaults(app.page)).toEqual([]);
  await app.page.keyboard.press('Escape');
  await stage.waitFor({ state: 'detached' });
  await button('Open map full screen').and(app.page.locator(':focus')).waitFor();

  await app.chat.send('card weather');
  await log.getByText('Hourly forecast').waitFor();
  expect(await accessibilityFaults(app.page)).toEqual([]);
  const sent = await app.cloud.control.calls({ call: 'SendOrvoBotUserMessage' });
  expect(sent.filter((call) => /return/i.test(JSON.stringify(call)))).toHaveLength(1);
});

const stage = (name: string | RegExp) => app.page.getByRole('dialog', { name });
const callsOf = (call: string) => app.cloud.control.calls({ call });
const gone = { state: 'detached' } as const;

test('a product goes into the cart, which can be edited again if the checkout can’t be started', async () => {
  await app.setTheme('light');
  await app.chat.send('card shopping many');
  const product = app.page.getByRole('button', { name: 'Waxed canvas day bag' });
  await product.press('Enter');
  const products = stage('5 products');
  await products.getByRole('button', { name: 'Blue' }).press('Enter');
  await products.getByRole('button', { name: 'Enlarge the photo' }).press('Enter');
  await stage('Waxed canvas day bag').waitFor();
  await app.page.keyboard.press('Escape');
  await stage('Waxed canvas day bag').waitFor(gone);
  // While disabled, the button takes no focus, and the key would open the photo again.
  await products.getByRole('button', { name: 'Add to cart', disabled: false }).press('Enter');
  await products.getByRole('button', { name: 'Cart, 1 item' }).waitFor();
  expect(await accessibilityFaults(app.page)).toEqual([]);
  await app.page.keyboard.press('Escape');
  await products.waitFor(gone);
  await product.and(app.page.locator(':focus')).waitFor();

  await app.page.getByRole('button', { name: 'Cart, 1 item' }).press('Enter');
  const cart = stage('Cart');
  await cart.getByRole('button', { name: 'One more' }).press('Enter');
  await cart.getByText('€148.00').first().waitFor();
  const does = backendRefusal('permission_denied');
  await app.cloud.control.setFault({ call: 'SendOrvoBotUserMessage', times: 1, does });
  // Until the cards have loaded, the button takes no focus, and the key would add one more item.
  await cart.getByRole('button', { name: 'Check out', disabled: false }).press('Enter');
  await cart.getByText('The checkout couldn’t be started').waitFor();
  await cart.getByRole('button', { name: 'One less' }).and(app.page.locator(':enabled')).waitFor();
  expect(await callsOf('CancelOrvoBotCartCheckout')).toHaveLength(1);
  expect(await accessibilityFaults(app.page)).toEqual([]);

  await cart.getByRole('button', { name: 'Check out' }).press('Enter');
  await cart.waitFor(gone);
  await app.chat.said('You', 'Check out my cart: 2 items').waitFor();
  expect(await callsOf('StartOrvoBotCartCheckout')).toHaveLength(2);
});

test('opening a hotel asks the Bot for its rates once, and the chosen room can be booked', async () => {
  await app.chat.send('card hotels');
  const tile = app.page.getByRole('log').getByRole('button', { name: /Casa do Largo .*night/ });
  const topOf = async () => (await tile.boundingBox())?.y;
  await tile.waitFor();
  await app.chat.turnEnds();
  const top = await topOf();
  await tile.press('Enter');
  const hotel = stage(/^Hotels in/);
  await hotel.getByRole('radio', { name: /Garden room/ }).press('Space');
  expect(await accessibilityFaults(app.page)).toEqual([]);
  await app.page.keyboard.press('Escape');
  await hotel.waitFor(gone);
  await expect.poll(topOf).toBe(top);
  await tile.press('Enter');
  await hotel.getByRole('radio', { name: /Garden room/ }).press('Space');
  await hotel.getByRole('button', { name: /^Book with/ }).press('Enter');
  await hotel.waitFor(gone);
  await app.chat.said('You', 'Book Garden room at').waitFor();
  expect(await app.page.getByText('Show rooms and rates at Casa do Largo').count()).toBe(1);
});

test('no card moves the conversation as it is painted', async () => {
  const share: Record<string, number> = {};
  for (const kind of Object.keys(showcase)) {
    await app.chat.send(`card ${kind}`);
    await app.chat.turnEnds();
    const card = app.page.locator(`[data-card-kind="${kind}"]:not(:has([data-row-placeholder]))`).last();
    share[kind] = await card.evaluate(
      (slot: HTMLElement) =>
        slot.offsetHeight / parseFloat(slot.style.getPropertyValue('--estimated-height')),
    );
  }
  const isOff = ([, painted]: [string, number]) => Math.abs(painted - 1) > 0.1;
  expect(Object.entries(share).filter(isOff), 'painted height by the estimated one').toEqual([]);
});
