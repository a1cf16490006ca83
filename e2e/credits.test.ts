import { expect, test } from 'vitest';
import { askHost } from './harness/hostCalls.ts';
import { journey } from './harness/journey.ts';
import { requestCards, whenStill } from './harness/requestCards.ts';

const app = journey({ world: {}, signedIn: 'ada@example.test' });

const TOP_UP = 'TopUpOrGetExistingPendingChange';
interface TopUpBody {
  amount: { val: string };
  paymentMethodId: string;
}
const charges = async () =>
  (await app.cloud.control.calls({ call: TOP_UP })).map(({ account, body }) => {
    // A call that fails before it arrives has no body.
    const sent = body as TopUpBody | undefined;
    return [account?.split('@')[0], Number(sent?.amount.val), sent?.paymentMethodId];
  });

const button = (name: string) => app.page.getByRole('button', { name, exact: true });
/** The button takes no click until it has stayed in place, with the same card, for a while. */
const pay = (name = 'Checkout') => requestCards(app).press(button(name));
const balance = (amount: string) =>
  app.page.locator('[data-tamb-usage-row="credits"]').getByText(amount, { exact: true }).waitFor();
const openUsage = async () => {
  await app.chat.botRow('Box Bot').waitFor();
  await app.page.keyboard.press('Control+,');
  await app.page
    .getByRole('dialog', { name: 'Settings' })
    .getByText('Usage', { exact: true })
    .first()
    .click();
};

const expected: Awaited<ReturnType<typeof charges>> = [];

test('a purchase of $25 is charged once, even if the reply is lost', async () => {
  await openUsage();
  await balance('$18.40');
  for (const left of ['$43.40', '$68.40']) {
    await button('Buy credits').click();
    await whenStill(button('Checkout')).dblclick();
    await app.page.getByText(`Your balance is now ${left}.`).waitFor();
    await button('Done').click();
    await balance(left);
    expected.push(['ada', 2500, 'card-novapay']);
    await app.cloud.control.setFault({ call: TOP_UP, times: 1, does: { kind: 'lose-reply' } });
  }
  await app.cloud.control.clearFaults();
  expect(await charges()).toEqual(expected);
});

test('a declined card can be replaced in the same dialog, also in a narrow window', async () => {
  await app.resize({ width: 500, height: 760 });
  await button('Buy credits').click();
  await button('$10').press('PageUp');
  await app.page.getByRole('combobox', { name: 'Pay with' }).click();
  await app.page.getByRole('option', { name: /Meridian/ }).click();
  await app.page.getByRole('textbox', { name: 'Amount' }).fill('7.50');
  await pay();
  await app.page.getByText('The payment did not go through. Try again or use another card.').waitFor();
  await app.page.getByRole('combobox', { name: 'Pay with' }).click();
  await app.page.getByRole('option', { name: /Novapay/ }).click();
  await pay();
  await app.page.getByText('Your balance is now $75.90.').waitFor();
  await button('Done').click();
  expected.push(['ada', 750, 'card-meridian'], ['ada', 750, 'card-novapay']);
  expect(await charges()).toEqual(expected);
  await app.resize({ width: 1280, height: 800 });
});

const field = (name: string) => app.page.getByRole('textbox', { name, exact: true });
const street = () => app.page.getByRole('combobox', { name: 'Street', exact: true });
const choose = async (list: string, option: string) => {
  await app.page.getByRole('combobox', { name: list, exact: true }).click();
  await app.page.getByRole('option', { name: option, exact: true }).click();
};

test('a new card that its bank refuses can be replaced with another, which then pays', async () => {
  await button('Buy credits').click();
  await button('$25').click();
  await button('Add Payment Method').click();
  await button('Add card').click();
  await choose('Card', 'Test card without funds');
  await street().pressSequentially('12 Castro');
  const found = app.page.getByRole('option', { name: /12 Castro Street/ });
  await found.waitFor();
  await street().press('Escape');
  await street().pressSequentially(' S');
  await found.click();
  await expect.poll(() => field('City').inputValue()).toBe('San Francisco');
  await field('Postal code').fill('SW1A 2AA');
  await button('Save card').click();
  await app.page.getByText('This postal code doesn’t fit the country').waitFor();
  await field('Postal code').fill('94110');
  await button('Save card').click();
  await app.page.getByText('Your card has insufficient funds. Try a different card.').waitFor();
  await choose('Card', 'Test card that you confirm');
  await button('Try again').click();
  await app.page.getByRole('listitem').getByText('Novapay •••• 5101').waitFor();
  await app.page.keyboard.press('Escape');
  await pay();
  await app.page.getByText('Your balance is now $100.90.').waitFor();
  await button('Done').click();
  const all = await charges();
  const paidWith = all.at(-1)![2];
  expect(paidWith).not.toMatch(/novapay|meridian/);
  expected.push(['ada', 2500, paidWith]);
  expect(all).toEqual(expected);
});

test('saving an auto top-up that is due charges at once, and the rule survives a failed load', async () => {
  await button('Set auto top-up').click();
  await app.page.getByRole('switch').click();
  await field('When below').fill('200');
  await field('Add').fill('300');
  await button('Save').click();
  await pay('Save and top up');
  await app.page.getByText('Your balance is now $400.90.').waitFor();
  await button('Done').click();
  expected.push(['ada', 30_000, 'card-novapay']);
  expect(await charges()).toEqual(expected);

  await app.quit();
  await app.cloud.control.setFault({ call: 'GetUserPrepaidBilling', does: { kind: 'answer', status: 503 } });
  await app.start();
  await openUsage();
  await app.page.getByText('Couldn’t load your auto top-up settings').waitFor();
  expect(await button('Set auto top-up').count()).toBe(0);
  await app.cloud.control.clearFaults();
  await button('Try again').click();
  await app.page.getByText('$300 when below $200').waitFor();
  expect(await app.cloud.control.calls({ call: 'SetUserPrepaidAutoTopUp' })).toHaveLength(1);
});

test('no second purchase starts while it is unknown whether the first one went through', async () => {
  await app.cloud.control.setFault({ call: TOP_UP, times: 1, does: { kind: 'answer', status: 503 } });
  for (const chosen of ['$25', '$50']) {
    await button('Buy credits').click();
    await button(chosen).click();
    await pay();
    await app.page.getByText('The $25 shows up here').waitFor();
    await button('Done').click();
  }
  expect(await charges()).toHaveLength(expected.length + 1);
});

test('switching accounts closes the dialogs that were opened for the previous one', async () => {
  // While the last dialog fades out, it would still take the key.
  await button('Done').waitFor({ state: 'detached' });
  await app.page.keyboard.press('Escape');
  await app.chat.chooseInAccountMenu('Add account');
  await app.allowNextLogin('bob@example.test');
  await app.chat.account('Bob').waitFor();
  await openUsage();
  await balance('$18.40');
  await button('Buy credits').click();
  await button('$100').click();
  await button('Add Payment Method').click();
  await button('Add card').click();
  await street().fill('1 Main St');
  const before = await charges();
  const { accounts } = await askHost(app.page, 'listMivrenAccounts');
  const accountId = accounts.find(({ email }) => email === 'ada@example.test')!.id;
  await askHost(app.page, 'switchMivrenAccount', { accountId });
  await app.page.getByRole('dialog', { name: 'Payment methods' }).waitFor({ state: 'detached' });
  await app.page.getByRole('dialog', { name: 'Buy credits' }).waitFor({ state: 'detached' });
  expect(await charges()).toEqual(before);
});
