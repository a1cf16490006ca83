import { expect, test } from 'vitest';
import { cardListOf } from '../src/card-formats/entryCards.ts';
import { isUnknownRecord } from '../src/foundation/validate/records.ts';
import { firstEmail as email } from '../src/local-cloud/sign-in/website.ts';
import { consentPages } from './harness/consentPages.ts';
import { askHost } from './harness/hostCalls.ts';
import { journey } from './harness/journey.ts';
import { pressAsItMoves, pressTogether, requestCards } from './harness/requestCards.ts';

const app = journey({ world: {}, signedIn: true });
const { log, button, press, settled, countOf } = requestCards(app);

const idOf = async (bot: string) => (await app.chat.botRow(bot).getAttribute('data-agent-id')) ?? '';
async function purchasesOf(bot: string) {
  const entries = await app.cloud.control.entries({ email, agentId: await idOf(bot) });
  return entries.flatMap(
    (entry) => cardListOf(entry as never)?.items.filter(({ card }) => card.kind === 'purchase') ?? [],
  );
}
const pay = () => log().getByRole('button', { name: /^Pay €/ });
const placed = () => log().getByText('Order placed', { exact: true });

const ways = [
  { bot: 'Box Bot', call: 'respondToWidget' },
  { bot: 'Server Bot', call: 'RespondOrvoBotWidget' },
];
const open = async (bot: string) => {
  await app.chat.botRow(bot).click();
  await app.page.getByRole('main', { name: bot }).waitFor();
};

test.each(ways)(
  'an order of $bot is paid only once, even if Pay is pressed twice, in two windows, and the reply is lost',
  async ({ bot, call }) => {
    await open(bot);
    const agentId = await idOf(bot);
    const [popout] = await Promise.all([
      app.page.context().waitForEvent('page'),
      askHost(app.page, 'openChatPopout', { agentId, at: null }),
    ]);
    await app.chat.send('order');
    await app.cloud.control.setFault({ call, times: 1, does: { kind: 'lose-reply' } });
    await pressTogether(pay(), pay(), popout.getByRole('log').getByRole('button', { name: /^Pay €/ }));
    await placed().waitFor();
    await popout.getByRole('log').getByText('Order placed', { exact: true }).waitFor();
    expect(await purchasesOf(bot)).toHaveLength(1);
    expect(await log().getByText('place this order').count()).toBe(0);
    await popout.close();
  },
);

test('orders whose payment was under way when the app quit are paid only once', async () => {
  for (const { bot, call } of ways) {
    await open(bot);
    await app.chat.send('order');
    const before = await countOf(call);
    await app.cloud.control.setFault({ call, times: 1, does: { kind: 'hold-reply' } });
    await pressAsItMoves(pay());
    expect(await pay().isEnabled()).toBe(true);
    await press(pay());
    await expect.poll(() => countOf(call)).toBe(before + 1);
  }
  await app.quit();
  await app.cloud.control.clearFaults();
  await app.start();
  for (const { bot } of ways) {
    await open(bot);
    await expect.poll(() => placed().count()).toBe(2);
    await expect.poll(() => pay().count()).toBe(0);
    expect(await purchasesOf(bot)).toHaveLength(2);
  }
});

test('the Bot is told which card was chosen, and an order that can’t be shown in full can’t be paid', async () => {
  await app.chat.send('order odd');
  await log().getByText('can’t be paid here').waitFor();
  expect(await pay().count()).toBe(0);
  await app.chat.send('order');
  await log()
    .getByRole('button', { name: /^Pay with/ })
    .click();
  await app.page.getByRole('menuitem', { name: 'New card' }).click();
  const dialog = app.page.getByRole('dialog');
  await dialog.getByRole('textbox', { name: 'Card number' }).fill('5555555555554444');
  await dialog.getByRole('textbox', { name: 'Expiry' }).fill('0431');
  await dialog.getByRole('textbox', { name: 'Security code' }).fill('123');
  await dialog.getByRole('button', { name: 'Save card' }).click();
  await log()
    .getByRole('button', { name: /^Pay with.* 4444/ })
    .waitFor();
  await press(pay());
  await expect.poll(() => placed().count()).toBe(3);
  expect((await purchasesOf('Server Bot')).at(-1)?.card).toMatchObject({
    payment: { method: 'vault_card', last4: '4444', cardId: expect.any(String) },
  });
});

test('a cancelled checkout can’t be paid, and its items are bought once when checked out again', async () => {
  const bought = (await purchasesOf('Server Bot')).length;
  await app.chat.send('card shopping');
  await button('Add to cart').click();
  const cart = app.page.getByRole('button', { name: /^Cart, 1/ });
  const inCart = (name: string) => app.page.getByRole('dialog').getByRole('button', { name });
  await cart.click();
  await inCart('Check out').click();
  await pay().waitFor();
  await cart.click();
  await app.cloud.control.setFault({
    call: 'RespondOrvoBotWidget',
    times: 1,
    does: { kind: 'lose-reply' },
  });
  await inCart('Cancel checkout').click();
  await inCart('Check out').waitFor();
  expect(await pay().count()).toBe(0);
  await app.page.getByRole('dialog').getByRole('combobox', { name: 'Pay with' }).click();
  await app.page.getByRole('option', { name: /4444/ }).click();
  await inCart('Check out').click();
  await press(pay());
  await expect.poll(() => purchasesOf('Server Bot')).toHaveLength(bought + 1);
  expect((await purchasesOf('Server Bot')).at(-1)?.card).toMatchObject({ payment: { last4: '4444' } });
  await cart.waitFor({ state: 'detached' });
});

const pages = consentPages({ openedUrls: () => app.openedUrls() });
const statuses = async () =>
  (await app.cloud.control.entries({ email, agentId: await idOf('Server Bot') })).flatMap(({ message }) =>
    isUnknownRecord(message) && isUnknownRecord(message.approval) ? message.approval.status : [],
  );

test('a purchase waits for the user’s passkey, and a second purchase waits for the first', async () => {
  await app.chat.send('buy');
  await press('Approve');
  await log().getByText('Approve again to add one').waitFor();
  await app.page.locator(':focus').and(button('Approve')).press('Enter');
  const dialog = app.page.getByRole('dialog');
  await dialog.getByRole('button', { name: 'Send code' }).click();
  await dialog.getByRole('textbox').fill('111111');
  await dialog.getByText('That isn’t the code.').waitFor();
  await dialog.locator('input:focus').waitFor();
  await app.page.keyboard.type('123456');
  await dialog.getByRole('button', { name: 'Open the page' }).click();
  await pages.answer('/passkey/register', 'approve');
  await dialog.getByRole('button', { name: 'Done' }).click();

  await press('Approve');
  await press('Cancel');
  await log().getByText('wasn’t confirmed').waitFor();
  // Confirming the cancelled approval afterwards has no effect.
  await pages.answer('/passkey/approve', 'approve');
  expect(await statuses()).toEqual(['pending']);

  await app.chat.send('buy');
  const approve = log().getByRole('button', { name: 'Approve', exact: true });
  await expect.poll(() => approve.count()).toBe(2);
  await press(approve.first());
  await log().getByText('Finish confirming the other purchase first').waitFor();
  await expect.poll(() => approve.last().isDisabled()).toBe(true);
  await app.cloud.control.setFault({
    call: 'ResolveOrvoBotVirtualCardApproval',
    times: 1,
    does: { kind: 'lose-reply' },
  });
  await pages.answer('/passkey/approve', 'approve');
  await log()
    .locator('.tamb-settled', { hasText: /Approved/ })
    .waitFor();
  expect(await statuses()).toEqual(['approved', 'pending']);

  await press('Approve');
  await pages.answer('/passkey/approve', 'refuse');
  await log().getByText('wasn’t confirmed').waitFor();
  await press('Pay another way');
  await settled('You chose another way to pay').waitFor();
  expect(await statuses()).toEqual(['approved', 'denied']);
});

test('a purchase whose price rises while the user confirms it isn’t approved', async () => {
  await app.chat.send('buy rises');
  await press('Approve');
  await log().getByText('Pay £210.00 to').first().waitFor();
  await pages.answer('/passkey/approve', 'approve');
  await log().getByText('This has changed. Look at it again').waitFor();
  expect((await statuses()).at(-1)).toBe('pending');
  await press('Approve');
  await pages.answer('/passkey/approve', 'approve');
  await settled('£210.00').waitFor();
  expect((await statuses()).at(-1)).toBe('approved');
});

test('a usage reset is used once, and a new monthly limit shows once it is saved', async () => {
  const { page, chat } = app;
  await chat.botRow('Box Bot').click();
  await chat.send('usage unpaid');
  await chat.said('Box Bot', 'no payment method yet').waitFor();
  await chat.chooseInAccountMenu('Settings');
  await page.getByRole('button', { name: 'Usage', exact: true }).click();

  await page.getByRole('button', { name: 'Use reset' }).first().dblclick();
  await page.getByRole('button', { name: 'Keep it' }).locator('..').getByText('Use reset').dblclick();
  await page.getByText('Your weekly usage is back at 0%').waitFor();
  expect(await countOf('RedeemTambBankedReset')).toBe(1);

  await page.getByRole('button', { name: 'Edit monthly additional usage limit' }).click();
  // Replaces the limit that is there.
  await page.getByLabel('Monthly limit amount').click();
  await page.keyboard.type('75');
  await page.keyboard.press('Enter');
  await page.getByRole('button', { name: 'Add payment method' }).click();
  await expect.poll(() => app.openedUrls().at(-1)).toContain('/usage/payment-method');
  const address = app.openedUrls().at(-1)!;
  const token = new URL(address).hash.replace('#token=', '');
  await fetch(address, { method: 'POST', body: new URLSearchParams({ token }) });
  await page.getByRole('button', { name: 'Save' }).click();
  await page.getByText('Limit $75').waitFor();
  await page.getByText('$12.80 / $75').waitFor();
});
