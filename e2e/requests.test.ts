import { existsSync, readFileSync } from 'node:fs';
import type { Locator } from 'playwright-core';
import { describe, expect, test } from 'vitest';
import { localToolConsentPaths } from '../src/foundation/local-tools/paths.ts';
import { backendRefusal } from '../src/local-cloud/serving/faults.ts';
import { PHOTOGRAPHED_CARD } from '../src/local-cloud/vault/lookupMethods.ts';
import { findTexts } from './harness/findTexts.ts';
import { askHost } from './harness/hostCalls.ts';
import { journey } from './harness/journey.ts';

const app = journey({ world: {}, signedIn: true });

const log = () => app.page.getByRole('log');
const button = (name: string) => log().getByRole('button', { name, exact: true });
const settled = (label: string) => log().locator('.tamb-settled', { hasText: label });
const countOf = async (call: string) => (await app.cloud.control.calls({ call })).length;

function approvalsHere(): unknown[] {
  const { approvalsPath } = localToolConsentPaths(app.installation.dataFolder);
  return existsSync(approvalsPath) ? JSON.parse(readFileSync(approvalsPath, 'utf8')).approvals : [];
}

describe.each([
  [
    'Box Bot',
    'resolveLocalToolPermission',
    { kind: 'answer', status: 200, body: { dispatched: false } } as const,
  ],
  ['Server Bot', 'ResolveOrvoBotLocalToolPermission', backendRefusal('unavailable')],
])('%s', (bot, call, refusal) => {
  test('"Allow once" counts once: pressed twice, and without a reply', async () => {
    await app.chat.botRow(bot).click();
    await app.chat.send('tool read');
    await app.cloud.control.setFault({ call, times: 1, does: { kind: 'lose-reply' } });
    await button('Allow once').evaluate((allow: HTMLElement) => {
      allow.click();
      allow.click();
    });
    await settled('Allowed once').waitFor();
    await app.chat.said(bot, 'That’s done.').waitFor();
    expect(await countOf(call)).toBe(1);
    expect(approvalsHere()).toMatchObject([{ action: 'list-directory', target: '~/Documents/Taxes' }]);
  });

  test('a refused delivery says so, and neither it nor the denial leaves an approval', async () => {
    await app.chat.send('tool read');
    await expect.poll(approvalsHere).toEqual([]);
    await app.cloud.control.setFault({ call, times: 1, does: refusal });
    await button('Allow once').click();
    await log().getByRole('alert').waitFor();
    expect(approvalsHere()).toEqual([]);
    await app.page.keyboard.press('Escape');
    await settled('Denied').waitFor();
    expect(approvalsHere()).toEqual([]);
  });

  test('a question keeps what was chosen and typed while another chat is open', async () => {
    await app.chat.send('ask many');
    await button('Wednesday').press('Space');
    await app.page.keyboard.press('a');
    await log().getByLabel('Your own answer').fill('Any evening');
    await app.chat.botRow(bot === 'Box Bot' ? 'Server Bot' : 'Box Bot').click();
    await button('Done').waitFor({ state: 'detached' });
    await app.chat.botRow(bot).click();
    await button('Done').click();
    await app.chat.said(bot, 'You chose mon, wed, Any evening.').waitFor();
  });

  test('an edited draft survives another chat, and is sent once, also without a reply', async () => {
    const sendCall = bot === 'Box Bot' ? 'sendDraft' : 'SendOrvoBotDraft';
    const body = log().getByRole('textbox', { name: 'Message', exact: true });
    await app.chat.send('draft email');
    await body.fill('Saturday suits me better.');
    await app.chat.botRow(bot === 'Box Bot' ? 'Server Bot' : 'Box Bot').click();
    await button('Send').waitFor({ state: 'detached' });
    await app.chat.botRow(bot).click();
    expect(await body.inputValue()).toBe('Saturday suits me better.');
    await app.cloud.control.setFault({ call: sendCall, times: 1, does: { kind: 'lose-reply' } });
    await button('Send').evaluate((send: HTMLElement) => {
      send.click();
      send.click();
    });
    // A settled draft shows what the cloud has, and no longer the edits.
    await settled('Friday instead').click();
    await log().getByText('Saturday suits me better.').waitFor();
    await app.chat.said(bot, 'It’s on its way.').waitFor();
    expect(await countOf(sendCall)).toBe(1);
  });

  test('a connector is granted from the menu', async () => {
    await app.chat.send('grant');
    await button('More ways to allow').click();
    await app.page.getByRole('menuitem', { name: 'Always allow for this Bot' }).click();
    await app.chat.said(bot, 'High tide').waitFor();
    await settled('Always allowed for this Bot').waitFor();
  });
});

describe.each([
  ['Box Bot', 'submitSecret'],
  ['Server Bot', 'SubmitOrvoBotSecret'],
])('%s under auto-review', (bot, secretCall) => {
  test('"Always allow" on two at once saves both rules', async () => {
    const instructions = { isEnabled: true, allowInstructions: [], blockInstructions: [] };
    await app.chat.botRow(bot).click();
    await askHost(app.page, 'setAutoReviewInstructions', { instructions });
    await app.chat.send('approve stack');
    await log().getByText('3 waiting').waitFor();
    const alwaysAllow = log().getByRole('checkbox', { name: 'Always allow this' });
    await alwaysAllow.press('Space');
    await button('Next request').click();
    await alwaysAllow.press('Space');
    await button('Always allow').waitFor();
    // Both are pressed before the first one's save can have had a reply.
    await log().evaluate(async (transcript) => {
      for (const name of ['Always allow', 'Previous request', 'Always allow']) {
        const buttons = [...transcript.querySelectorAll('button')];
        buttons.find((one) => (one.ariaLabel ?? one.textContent) === name)?.click();
        await Promise.resolve();
      }
    });
    await log().getByText('1 waiting').waitFor();
    await button('Review the next one').click();
    await button('Deny').click();
    await app.chat.said(bot, 'That was: always, always, denied.').waitFor();
    expect((await askHost(app.page, 'getAutoReviewInstructions')).allowInstructions).toEqual([
      'Installing packages from a lock file',
      'Pulling from a Git remote',
    ]);
  });

  test('the command that runs is the edited one', async () => {
    await app.chat.send('approve');
    await button('Edit command').click();
    await log().getByRole('textbox', { name: 'Command' }).fill('ls -l');
    await button('Allow once').click();
    await app.chat.said(bot, 'I went ahead with ls -l').waitFor();
  });

  test('a secret is kept nowhere, even when a refusal quotes it', async () => {
    const secret = `hush-${secretCall}-7f3a`;
    const does = backendRefusal('failed_precondition', { message: `Can’t take ${secret}` });
    await app.cloud.control.setFault({ call: secretCall, times: 1, does });
    await app.chat.send('secret');
    const field = log().locator('input[type="password"]');
    await field.fill(secret);
    await app.chat.botRow(bot === 'Box Bot' ? 'Server Bot' : 'Box Bot').click();
    await field.waitFor({ state: 'detached' });
    await app.chat.botRow(bot).click();
    expect(await field.inputValue()).toBe(secret);
    await field.press('Enter');
    await log().getByRole('alert').waitFor();
    expect(await app.page.content()).not.toContain(secret);
    await button('Submit').click();
    await app.chat.said(bot, 'I can use the key now').waitFor();
    await log().getByText('Saved securely and kept private').waitFor();

    await app.quit();
    expect(findTexts(app.dataFolder, [secret])).toEqual([]);
    expect(app.installation.log.text()).not.toContain(secret);
    expect(JSON.stringify(await app.cloud.control.calls())).not.toContain(secret);
    await app.start();
  });
});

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

describe.each([
  ['Box Bot', 'resolveLocalToolPermission'],
  ['Server Bot', 'ResolveOrvoBotLocalToolPermission'],
])('an answer to %s counts once', (bot, call) => {
  /** Finds all buttons first, so that no press waits for another's outcome. */
  async function pressTogether(...buttons: Locator[]) {
    const found = await Promise.all(buttons.map((one) => one.elementHandle()));
    for (const one of found) await one?.evaluate((element: HTMLElement) => element.click());
  }

  test('in two windows, which keep each other’s rules', async () => {
    await app.chat.botRow(bot).click();
    const agentId = (await app.chat.botRow(bot).getAttribute('data-agent-id')) ?? '';
    const [popout] = await Promise.all([
      app.page.context().waitForEvent('page'),
      askHost(app.page, 'openChatPopout', { agentId, at: null }),
    ]);
    const there = popout.getByRole('log');
    const buttonThere = (name: string) => there.getByRole('button', { name, exact: true });

    await app.chat.send('tool write');
    const denyThere = await buttonThere('Deny').elementHandle();
    await app.cloud.control.setFault({ call, times: 2, does: { kind: 'wait', ms: 1000 } });
    await button('Allow once').click();
    await expect.poll(approvalsHere).toHaveLength(1);
    await denyThere?.evaluate((deny: HTMLElement) => deny.click());
    await there.locator('.tamb-settled', { hasText: /Allowed once.*notes\.txt/ }).waitFor();
    expect(approvalsHere()).toMatchObject([{ action: 'write-file' }]);
    await app.cloud.control.clearFaults();

    const instructions = { isEnabled: true, allowInstructions: [], blockInstructions: [] };
    await askHost(app.page, 'setAutoReviewInstructions', { instructions });
    await app.chat.send('approve stack');
    await buttonThere('Next request').press('Enter');
    for (const one of [log(), there])
      await one.getByRole('checkbox', { name: 'Always allow this' }).press('Space');
    await pressTogether(button('Always allow'), buttonThere('Always allow'));
    await log().getByText('1 waiting').waitFor();
    expect((await askHost(app.page, 'getAutoReviewInstructions')).allowInstructions).toHaveLength(2);
    await popout.close();
  });

  test('across a restart, which leaves no approval of one that never arrived', async () => {
    await app.chat.send('tool read');
    await app.cloud.control.setFault({ call, times: 1, does: { kind: 'wait', ms: 600_000 } });
    await button('Allow once').click();
    await expect.poll(approvalsHere).toHaveLength(1);
    await app.quit();
    await app.start();
    await app.chat.botRow(bot).click();
    await button('Deny').waitFor();
    expect(approvalsHere()).toEqual([]);
    await button('Deny').click();
    await button('Deny').waitFor({ state: 'detached' });
  });
});

test('an answer that is still on its way is so after the card was away', async () => {
  const call = 'ResolveOrvoBotLocalToolPermission';
  await app.chat.send('tool read');
  await app.cloud.control.setFault({ call, times: 1, does: { kind: 'wait', ms: 60_000 } });
  await button('Allow once').click();
  await app.chat.botRow('Box Bot').click();
  await button('Allowing').waitFor({ state: 'detached' });
  await app.chat.botRow('Server Bot').click();
  await button('Allowing').waitFor();
  expect(await button('Deny').isDisabled()).toBe(true);
});
