import { describe, expect, test } from 'vitest';
import { backendRefusal } from '../src/local-cloud/serving/faults.ts';
import { PHOTOGRAPHED_CARD } from '../src/local-cloud/vault/lookupMethods.ts';
import { findTexts } from './harness/findTexts.ts';
import { journey } from './harness/journey.ts';
import { requestCards } from './harness/requestCards.ts';

const app = journey({ world: {}, signedIn: true });
const { log, button, settled, countOf } = requestCards(app);
const { number } = PHOTOGRAPHED_CARD;
const secrets = [number];

describe.each([
  { bot: 'Box Bot', other: 'Server Bot', formCall: 'submitUserForm', secretCall: 'submitSecret' },
  {
    bot: 'Server Bot',
    other: 'Box Bot',
    formCall: 'SubmitOrvoBotUserForm',
    secretCall: 'SubmitOrvoBotSecret',
  },
])('$bot', ({ bot, other, formCall, secretCall }) => {
  const field = (name: string) => log().getByRole('textbox', { name, exact: true });
  /** The cloud refuses the next call, and repeats what it was told. */
  const refuseQuoting = (call: string, secret: string) => {
    secrets.push(secret);
    const does = backendRefusal('failed_precondition', { message: `Can’t take ${secret}` });
    return app.cloud.control.setFault({ call, times: 1, does });
  };

  test('a form is filled from a photo, marks a wrong field, survives another chat and is sent once', async () => {
    await app.chat.botRow(bot).click();
    await app.chat.send('form card');
    const photo = { name: 'card.png', mimeType: 'image/png', buffer: await app.page.screenshot() };
    await log().locator('input[type="file"]').setInputFiles(photo);
    await log().getByText('Filled from the photos').waitFor();
    await field('Security code').fill('12');
    await app.page.keyboard.press('Enter');
    await log().getByText('Enter the 3 digits').waitFor();
    await app.page.keyboard.type('3');

    await app.chat.botRow(other).click();
    await button('Choose photos').waitFor({ state: 'detached' });
    await app.chat.botRow(bot).click();
    await expect.poll(() => field('Card number').inputValue()).toBe(number);
    await log().getByRole('checkbox', { name: "Securely save to Bot's vault" }).press('Space');
    await app.cloud.control.setFault({ call: formCall, times: 1, does: { kind: 'lose-reply' } });
    await button('Submit').evaluate((submit: HTMLElement) => {
      submit.click();
      submit.click();
    });
    await settled('Submitted form').click();
    await log().getByText('Saved to the vault.').waitFor();
    expect(await countOf(formCall)).toBe(1);
  });

  test('the page forgets a password, even when a refusal quotes it', async () => {
    const password = `ebb-${formCall}-4c1d`;
    await refuseQuoting(formCall, password);
    await app.chat.send('form login');
    await field('Email').fill('mira@example.com');
    await field('Password').fill(password);
    await app.page.keyboard.press('Enter');
    await log().locator('form').getByRole('alert').waitFor();
    await button('Submit').click();
    await settled('harbour.example').waitFor();
    expect(await app.page.content()).not.toContain(password);
  });

  test('a secret survives another chat, and the page forgets it too', async () => {
    const secret = `hush-${secretCall}-7f3a`;
    await refuseQuoting(secretCall, secret);
    await app.chat.send('secret');
    const secretField = log().locator('input[type="password"]');
    await secretField.fill(secret);
    await app.chat.botRow(other).click();
    await secretField.waitFor({ state: 'detached' });
    await app.chat.botRow(bot).click();
    await expect.poll(() => secretField.inputValue()).toBe(secret);
    await secretField.press('Enter');
    await log().getByRole('alert').waitFor();
    expect(await app.page.content()).not.toContain(secret);
    await button('Submit').click();
    await app.chat.said(bot, 'I can use the key now').waitFor();
    await log().getByText('Saved securely and kept private').waitFor();
  });
});

test('a phone question that runs out keeps what was typed, and lets nothing of it into the prompt', async () => {
  await app.chat.send('phone question 5');
  const field = log().getByRole('textbox', { name: 'Your answer' });
  await field.click();
  await app.page.keyboard.type('Quarter to');
  await log().getByText('Your answer wasn’t sent.').waitFor();
  await app.page.keyboard.type(' eight');
  expect([await field.inputValue(), await app.chat.draft()]).toEqual(['Quarter to', '']);
});

test('no card number, password or secret is kept anywhere', async () => {
  expect(secrets).toHaveLength(5);
  await app.quit();
  // The browser's profile lies in the data folder.
  expect(findTexts(app.dataFolder, secrets)).toEqual([]);
  const records = app.installation.log.text() + JSON.stringify(await app.cloud.control.calls());
  expect(secrets.filter((secret) => records.includes(secret))).toEqual([]);
});
