import { expect, test } from 'vitest';
import { backendRefusal } from '../src/local-cloud/serving/faults.ts';
import { accessFaults } from './harness/accessFaults.ts';
import { journey } from './harness/journey.ts';

const app = journey({ world: 'everyday', signedIn: true });

const stage = (name: string | RegExp) => app.page.getByRole('dialog', { name });
const callsOf = (call: string) => app.cloud.control.calls({ call });
const gone = { state: 'detached' } as const;

test('a product goes into the cart, and the cart is free again when the Bot doesn’t hear of it', async () => {
  await app.chat.botRow('Juniper').click();
  await app.chat.send('card shopping many');
  const product = app.page.getByRole('button', { name: 'Waxed canvas day bag' });
  await product.press('Enter');
  const products = stage('5 products');
  await products.getByRole('button', { name: 'Blue' }).press('Enter');
  await products.getByRole('button', { name: 'Enlarge the photo' }).press('Enter');
  await stage('Waxed canvas day bag').waitFor();
  await app.page.keyboard.press('Escape');
  await stage('Waxed canvas day bag').waitFor(gone);
  await products.getByRole('button', { name: 'Add to cart' }).press('Enter');
  await products.getByRole('button', { name: 'Cart, 1 item' }).waitFor();
  expect(await accessFaults(app.page)).toEqual([]);
  await app.page.keyboard.press('Escape');
  await products.waitFor(gone);
  await product.and(app.page.locator(':focus')).waitFor();

  await app.page.getByRole('button', { name: 'Cart, 1 item' }).press('Enter');
  const cart = stage('Cart');
  await cart.getByRole('button', { name: 'One more' }).press('Enter');
  await cart.getByText('€148.00').first().waitFor();
  const does = backendRefusal('permission_denied');
  await app.cloud.control.setFault({ call: 'SendOrvoBotUserMessage', times: 1, does });
  await cart.getByRole('button', { name: 'Check out' }).press('Enter');
  await cart.getByText('The checkout couldn’t be started').waitFor();
  await cart.getByRole('button', { name: 'One less' }).and(app.page.locator(':enabled')).waitFor();
  expect(await callsOf('CancelOrvoBotCartCheckout')).toHaveLength(1);
  expect(await accessFaults(app.page)).toEqual([]);

  await cart.getByRole('button', { name: 'Check out' }).press('Enter');
  await cart.waitFor(gone);
  await app.chat.said('You', 'Check out my cart: 2 items').waitFor();
  expect(await callsOf('StartOrvoBotCartCheckout')).toHaveLength(2);
});

test('a hotel’s stage has the Bot check the rates once, and books the one that was chosen', async () => {
  await app.chat.send('card hotels');
  const tile = app.page.getByRole('log').getByRole('button', { name: /Casa do Largo .*night/ });
  const topOf = async () => (await tile.boundingBox())?.y;
  await tile.waitFor();
  await app.chat.turnEnds();
  const top = await topOf();
  await tile.press('Enter');
  const hotel = stage(/^Hotels in/);
  await hotel.getByRole('radio', { name: /Garden room/ }).press('Space');
  expect(await accessFaults(app.page)).toEqual([]);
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
