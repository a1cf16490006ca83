import { describe, expect, test } from 'vitest';
import { backendRefusal } from '../src/local-cloud/serving/faults.ts';
import { PHOTOGRAPHED_CARD } from '../src/local-cloud/vault/lookupMethods.ts';
import { findTexts } from './harness/findTexts.ts';
import { journey } from './harness/journey.ts';
import { requestCards } from './harness/requestCards.ts';

const app = journey({ world: {}, signedIn: true });
const { log, button, settled, countOf } = requestCards(app);

describe.each([
  ['Box Bot', 'submitUserForm'],
  ['Server Bot', 'SubmitOrvoBotUserForm'],
])('a form of %s', (bot, call) => {
  const field = (name: string) => log().getByRole('textbox', { name, exact: true });
  const { number } = PHOTOGRAPHED_CARD;
  const password = `ebb-${call}-4c1d`;

  test('is filled from a photo, marks a wrong field, survives another chat and is sent once', async () => {
    await app.chat.botRow(bot).click();
    await app.chat.send('form card');
    const photo = { name: 'card.png', mimeType: 'image/png', buffer: await app.page.screenshot() };
    await log().locator('input[type="file"]').setInputFiles(photo);
    await log().getByText('Filled from the photos').waitFor();
    await field('Security code').fill('12');
    await app.page.keyboard.press('Enter');
    await log().getByText('Enter the 3 digits').waitFor();
    await app.page.keyboard.type('3');

    await app.chat.botRow(bot === 'Box Bot' ? 'Server Bot' : 'Box Bot').click();
    await button('Choose photos').waitFor({ state: 'detached' });
    await app.chat.botRow(bot).click();
    expect(await field('Card number').inputValue()).toBe(number);
    await log().getByRole('checkbox', { name: "Securely save to Bot's vault" }).press('Space');
    await app.cloud.control.setFault({ call, times: 1, does: { kind: 'lose-reply' } });
    await button('Submit').evaluate((submit: HTMLElement) => {
      submit.click();
      submit.click();
    });
    await settled('Submitted form').click();
    await log().getByText('Saved to the vault.').waitFor();
    expect(await countOf(call)).toBe(1);
  });

  test('leaves card number and password nowhere, even when a failure quotes them', async () => {
    await app.cloud.control.setFault({
      call,
      times: 1,
      does: backendRefusal('permission_denied', { message: password }),
    });
    await app.chat.send('form login');
    await field('Email').fill('mira@example.com');
    await field('Password').fill(password);
    await app.page.keyboard.press('Enter');
    await log().locator('form').getByRole('alert').waitFor();
    await button('Submit').click();
    await settled('harbour.example').waitFor();
    expect(await app.page.content()).not.toContain(password);

    await app.quit();
    // The browser's profile lies in the data folder.
    expect(findTexts(app.dataFolder, [number, password])).toEqual([]);
    const records = app.installation.log.text() + JSON.stringify(await app.cloud.control.calls());
    expect([number, password].filter((secret) => records.includes(secret))).toEqual([]);
    await app.start();
  });
});
