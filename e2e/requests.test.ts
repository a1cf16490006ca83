import { existsSync, readFileSync } from 'node:fs';
import { isDeepStrictEqual } from 'node:util';
import { describe, expect, test } from 'vitest';
import { localToolConsentPaths } from '../src/foundation/local-tools/consentFiles.ts';
import { backendRefusal } from '../src/local-cloud/serving/faults.ts';
import { firstEmail as email } from '../src/local-cloud/sign-in/website.ts';
import { openTestApp } from '../src/local-cloud/testing/testApp.ts';
import { PHOTOGRAPHED_CARD } from '../src/local-cloud/vault/lookupMethods.ts';
import { botIds } from '../src/local-cloud/world/setup/startingIds.ts';
import { consentPages } from './harness/consentPages.ts';
import { findTexts } from './harness/findTexts.ts';
import { askHost } from './harness/hostCalls.ts';
import { journey } from './harness/journey.ts';
import { pressAsItMoves, pressTogether, requestCards, whenStill } from './harness/requestCards.ts';

const app = journey({ world: {}, signedIn: true });
const { log, button, press, settled, countOf } = requestCards(app);

function approvalsHere(): unknown[] {
  const { approvalsPath } = localToolConsentPaths(app.installation.dataFolder);
  return existsSync(approvalsPath) ? JSON.parse(readFileSync(approvalsPath, 'utf8')).approvals : [];
}

/** Turns auto-review on, without any rules. */
const reviewAutomatically = () =>
  askHost(app.page, 'setAutoReviewInstructions', {
    instructions: { isEnabled: true, allowInstructions: [], blockInstructions: [] },
  });

describe.each([
  [
    'Box Bot',
    'resolveLocalToolPermission',
    { kind: 'answer', status: 200, body: { dispatched: false } } as const,
  ],
  ['Server Bot', 'ResolveOrvoBotLocalToolPermission', backendRefusal('unavailable')],
])('%s', (bot, call, refusal) => {
  test('"Allow once" counts only once, even if it is pressed twice and the reply is lost', async () => {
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

  test('a failed "Allow once" shows an error, and no approval is left after it or after a denial', async () => {
    await app.chat.send('tool read');
    await expect.poll(approvalsHere).toEqual([]);
    await app.cloud.control.setFault({ call, times: 1, does: refusal });
    await pressAsItMoves(button('Allow once'));
    expect(await button('Allow once').isEnabled()).toBe(true);
    await press('Allow once');
    await log().getByRole('alert').waitFor();
    expect(approvalsHere()).toEqual([]);
    // In the sidebar, Escape doesn't deny the request.
    await app.chat.botRow(bot).press('Escape');
    expect(await button('Allow once').isEnabled()).toBe(true);
    await log().press('Escape');
    await settled('Denied').waitFor();
    expect(approvalsHere()).toEqual([]);
  });

  test('a question keeps what was chosen and typed while another chat is open', async () => {
    await app.chat.send('ask many');
    await button('Wednesday').press('Space');
    await app.page.keyboard.press('a');
    // After a click on the question's text, typing goes into the prompt.
    await log().getByRole('heading', { name: 'Which days?' }).last().click();
    await app.page.keyboard.type('eat');
    expect(await app.chat.draft()).toBe('eat');
    await log().getByRole('heading', { name: 'Which days?' }).last().click();
    // Text typed with pauses, as on a busy computer, takes several undo steps.
    await expect
      .poll(async () => {
        await app.page.keyboard.press('Control+z');
        return app.chat.draft();
      })
      .toBe('');
    await log().getByLabel('Your own answer').fill('Any evening');
    await app.chat.botRow(bot === 'Box Bot' ? 'Server Bot' : 'Box Bot').click();
    await button('Done').waitFor({ state: 'detached' });
    await app.chat.botRow(bot).click();
    await press('Done');
    await app.chat.said(bot, 'You chose Monday, Wednesday, Any evening.').waitFor();
  });

  test('an edited draft survives a switch of chats, and is sent once even if the reply is lost', async () => {
    const sendCall = bot === 'Box Bot' ? 'sendDraft' : 'SendOrvoBotDraft';
    const body = log().getByRole('textbox', { name: 'Message', exact: true });
    await app.chat.send('draft email');
    const to = log().getByRole('textbox', { name: 'To', exact: true });
    await to.fill('carys@example.test');
    await body.fill('Sunday');
    for (let times = 0; times < 3; times++) await body.press('Control+z');
    expect([await body.inputValue(), await to.inputValue()]).toEqual([
      expect.stringContaining('Friday'),
      'carys@example.test',
    ]);
    await body.fill('Saturday suits me better.');
    // The chat scrolls along with the draft, which has just got shorter.
    await body.hover({ position: { x: 60, y: 10 } });
    const { y } = (await body.boundingBox())!;
    await app.page.mouse.down();
    await app.page.mouse.move(10, y + 10, { steps: 3 });
    await app.page.mouse.up();
    expect(await body.evaluate((field: HTMLTextAreaElement) => field.selectionStart)).toBe(0);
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
    await app.chat.field.click();
    await app.page.keyboard.type('Tea and');
    await press('More ways to allow');
    await app.page.getByRole('menu').waitFor();
    await app.page.keyboard.press('Escape');
    // Opening the menu allows nothing, and the space goes into the prompt.
    await app.page.keyboard.type(' milk');
    expect(await app.chat.draft()).toBe('Tea and milk');
    await app.chat.field.fill('');
    await press('More ways to allow');
    await app.page.getByRole('menuitem', { name: 'Always allow for this Bot' }).click();
    await app.chat.said(bot, 'High tide').waitFor();
    await settled('Always allowed for this Bot').waitFor();
  });

  test('"Always allow" on two requests at once saves both rules', async () => {
    await reviewAutomatically();
    await app.chat.send('approve stack');
    await log().getByText('3 waiting').waitFor();
    const alwaysAllow = log().getByRole('checkbox', { name: 'Always allow this', disabled: false });
    await alwaysAllow.press('Space');
    await press('Next request');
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
    await press('Review the next one');
    await press('Deny');
    await app.chat.said(bot, 'That was: always, always, denied.').waitFor();
    expect((await askHost(app.page, 'getAutoReviewInstructions')).allowInstructions).toEqual([
      'Installing packages from a lock file',
      'Pulling from a Git remote',
    ]);
  });

  test('the rules that a Bot proposes are picked by keyboard, and saved together', async () => {
    await reviewAutomatically();
    await app.chat.send('rules');
    const option = (name: RegExp) => whenStill(log().getByRole('button', { name }));
    await option(/before sending e-mail to colleagues/).press('Enter');
    await option(/before paying for anything/).waitFor();
    await app.page.keyboard.press('a');
    await whenStill(button('Save rules')).press('Enter');
    await app.chat.said(bot, 'That was: colleagues, payments.').waitFor();
    expect(await askHost(app.page, 'getAutoReviewInstructions')).toMatchObject({
      allowInstructions: ['Sending e-mail to colleagues'],
      blockInstructions: ['Paying for anything over $20'],
    });
  });

  test('"Always allow" on a draft saves a rule for its recipients once the draft is sent', async () => {
    await reviewAutomatically();
    const rules = async () => (await askHost(app.page, 'getAutoReviewInstructions')).allowInstructions;
    await app.chat.send('draft reply');
    const alwaysAllow = log().getByRole('checkbox', { name: 'Always allow this', disabled: false }).last();
    await alwaysAllow.press('Space');
    // The choice was for the recipients at that time, so changing them clears it.
    const to = log().getByRole('textbox', { name: 'To', exact: true }).last();
    const recipient = await to.inputValue();
    await to.fill('carys@example.test');
    await expect.poll(() => alwaysAllow.isChecked()).toBe(false);
    await to.fill(recipient);
    await alwaysAllow.press('Space');
    await app.cloud.control.setFault({
      call: bot === 'Box Bot' ? 'sendDraft' : 'SendOrvoBotDraft',
      times: 1,
      does:
        bot === 'Box Bot'
          ? { kind: 'answer', status: 200, body: { accepted: false } }
          : backendRefusal('unavailable'),
    });
    await press('Send');
    await log()
      .getByText(/interrupted|Couldn't send/)
      .waitFor();
    expect(await rules()).toEqual([]);
    await press('Send');
    await app.chat.said(bot, 'It’s on its way.').last().waitFor();
    await expect.poll(rules).toEqual(['Sending email to gwyn.parry@example.test, carys@example.test']);
  });

  test('denying a request by keyboard moves the focus to the next one', async () => {
    await app.chat.send('approve stack');
    await log().getByText('3 waiting').waitFor();
    await button('Deny').press('Enter');
    for (const waiting of ['2 waiting', '1 waiting']) {
      await log().getByText(waiting).waitFor();
      await button('Deny').and(app.page.locator(':focus')).press('Enter');
    }
    await app.chat.said(bot, 'That was: denied, denied, denied.').waitFor();
  });

  test('a command that the user has edited runs as edited', async () => {
    await app.chat.send('approve');
    await press('Edit command');
    await log().getByRole('textbox', { name: 'Command' }).fill('ls -l');
    await press('Allow once');
    await app.chat.said(bot, 'I went ahead with ls -l').waitFor();
  });
});

const answerCalls = [
  ['Box Bot', 'resolveLocalToolPermission'],
  ['Server Bot', 'ResolveOrvoBotLocalToolPermission'],
] as const;

test.each(answerCalls)(
  'an answer to %s given in two windows counts once, and rules saved in both are kept',
  async (bot, call) => {
    await app.chat.botRow(bot).click();
    const agentId = (await app.chat.botRow(bot).getAttribute('data-agent-id')) ?? '';
    const [popout] = await Promise.all([
      app.page.context().waitForEvent('page'),
      askHost(app.page, 'openChatPopout', { agentId, at: null }),
    ]);
    await expect.poll(() => popout.title()).toBe(bot);
    const there = popout.getByRole('log');
    const buttonThere = (name: string) => there.getByRole('button', { name, exact: true });

    await app.chat.send('tool write');
    const denyThere = await buttonThere('Deny').elementHandle();
    await app.cloud.control.setFault({ call, times: 2, does: { kind: 'wait', ms: 1000 } });
    await press('Allow once');
    await expect.poll(approvalsHere).toHaveLength(1);
    await denyThere?.evaluate((deny: HTMLElement) => deny.click());
    await there.locator('.tamb-settled', { hasText: /Allowed once.*notes\.txt/ }).waitFor();
    expect(approvalsHere()).toMatchObject([{ action: 'write-file' }]);
    await app.cloud.control.clearFaults();

    await reviewAutomatically();
    await app.chat.send('approve stack');
    await buttonThere('Next request').press('Enter');
    for (const one of [log(), there])
      await one.getByRole('checkbox', { name: 'Always allow this', disabled: false }).press('Space');
    await pressTogether(button('Always allow'), buttonThere('Always allow'));
    await log().getByText('1 waiting').waitFor();
    expect((await askHost(app.page, 'getAutoReviewInstructions')).allowInstructions).toHaveLength(2);
    await popout.close();
    // Left open, its "Allow once" could be taken for the one of the next request.
    await press('Review the next one');
    await press('Deny');
    await button('Deny').waitFor({ state: 'detached' });
  },
);

test('a connector that a Bot offers can be connected after a refused sign-in, without a reload', async () => {
  const pages = consentPages(app);
  await app.chat.send('connect new');
  await press('Connect');
  await button('Open the page again').waitFor();
  await pages.answerConnector('deny');
  await log().getByText('You didn’t allow access to Drive').waitFor();
  await press('Retry');
  await button('Open the page again').waitFor();
  await pages.answerConnector('approve');
  await log().getByText('Connected', { exact: true }).waitFor();
  expect(await button('Retry').count()).toBe(0);
});

test('coding runs stay up to date after a lost connection, and a double click stops a run once', async () => {
  await app.chat.send('launch 3');
  const stateOf = (status: string) => log().locator(`[data-run-status="${status}"]`);
  await stateOf('running').last().waitFor();
  await app.cloud.control.setFault({ call: 'StreamKestruneUpdates', does: backendRefusal('unavailable') });
  await app.cloud.control.endWatchStreams();
  await stateOf('finished').waitFor();
  await stateOf('error').waitFor();
  await app.cloud.control.clearFaults();
  await whenStill(button('Stop')).dblclick();
  await expect.poll(() => stateOf('finished').count()).toBe(2);
  expect(await countOf('stopCloudAgent')).toBe(1);
});

test('the card says why an app can’t be published, and that its keys have arrived', async () => {
  await app.chat.send('launch app refused');
  await press('Publish');
  await log().getByText('The folder changed after Mivren proposed it').waitFor();
  await log().getByText('Change name or access').click();
  const name = log().getByRole('textbox', { name: 'Name' });
  await name.fill('prints');
  await name.press('Enter');
  await name.and(app.page.locator(':focus:read-write')).waitFor();
  await app.chat.send('launch secrets');
  const [mail, payment] = [log().getByLabel('MAIL_KEY'), log().getByLabel('PAYMENT_KEY')];
  await mail.fill('first');
  await mail.press('Enter');
  await payment.and(app.page.locator(':focus')).waitFor();
  await press('Save');
  await mail.waitFor({ state: 'detached' });
  await payment.fill('second');
  await payment.press('Enter');
  await log().getByText('All keys have arrived').waitFor();
});

test('a restart removes approvals whose answer never arrived', async () => {
  // Every prompt withdraws the approvals that are left, so both prompts come first.
  for (const [bot] of answerCalls) {
    await app.chat.botRow(bot).click();
    await app.chat.send('tool read');
    await button('Allow once').waitFor();
  }
  // The open chat's first: its "Allow once" must be gone before another chat's is looked for.
  for (const [bot, call] of answerCalls.toReversed()) {
    await app.cloud.control.setFault({ call, times: 1, does: { kind: 'wait', ms: 600_000 } });
    await app.chat.botRow(bot).click();
    // On a slow computer, the app may have given up on the first answer before the second is there.
    const [earlier] = approvalsHere();
    await press('Allow once');
    const added = () => approvalsHere().filter((one) => !isDeepStrictEqual(one, earlier));
    await expect.poll(added).toHaveLength(1);
  }
  await app.quit();
  await app.cloud.control.clearFaults();
  await app.start();
  for (const [bot, call] of answerCalls) {
    await app.chat.botRow(bot).click();
    await button('Deny').waitFor();
    expect(approvalsHere()).toEqual([]);
    const answered = await countOf(call);
    await press('Deny');
    await button('Deny').waitFor({ state: 'detached' });
    // Otherwise, the next prompt would overtake the denial.
    await expect.poll(() => countOf(call)).toBe(answered + 1);
  }
});

test('an answer that is still being sent shows as such after a switch of chats', async () => {
  const call = 'ResolveOrvoBotLocalToolPermission';
  await app.chat.send('tool read');
  await app.cloud.control.setFault({ call, times: 1, does: { kind: 'wait', ms: 60_000 } });
  await press('Allow once');
  await app.chat.botRow('Box Bot').click();
  await button('Allowing').waitFor({ state: 'detached' });
  await app.chat.botRow('Server Bot').click();
  await button('Allowing').waitFor();
  expect(await button('Deny').isDisabled()).toBe(true);
});

const { number } = PHOTOGRAPHED_CARD;
/** Must not be kept anywhere. */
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
  /** Has the cloud refuse the next call with a message that quotes the secret. */
  const refuseQuoting = (call: string, secret: string) => {
    secrets.push(secret);
    const does = backendRefusal('failed_precondition', { message: `Can’t take ${secret}` });
    return app.cloud.control.setFault({ call, times: 1, does });
  };

  test('a form filled from a photo marks a wrong field, survives a switch of chats and is sent once', async () => {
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
    await field('Password').and(app.page.locator(':focus')).waitFor();
    await press('Submit');
    await settled('harbour.example').waitFor();
    expect(await app.page.content()).not.toContain(password);
  });

  test('a secret survives a switch of chats, and the page forgets it even when a refusal quotes it', async () => {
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
    // If the prompt had the focus, a correction would go to the Bot.
    await secretField.and(app.page.locator(':focus')).waitFor();
    await press('Submit');
    await app.chat.said(bot, 'I can use the key now').waitFor();
    await log().getByText('Saved securely and kept private').waitFor();
  });
});

test('a phone question that times out keeps what was typed, and later keys don’t go into the prompt', async () => {
  // In seconds. A slow computer needs some of them before the first word is typed.
  await app.chat.send('phone question 10');
  const field = log().getByRole('textbox', { name: 'Your answer' });
  await field.click();
  await app.page.keyboard.type('Quarter to');
  await log().getByText('Your answer wasn’t sent.').waitFor();
  await app.page.keyboard.type(' eight');
  expect([await field.inputValue(), await app.chat.draft()]).toEqual(['Quarter to', '']);
});

test('the Bot that asks in a group chat gets the answer in its own conversation', async () => {
  const phone = await openTestApp(app.cloud);
  const memberAgentIds = [botIds.server, botIds.box];
  await phone.command('createGroup', { name: 'Garden', memberAgentIds, clientNonce: 'garden' });
  await app.chat.botRow('Garden').click();
  for (const [prompt, bot] of [
    ['grant', 'Server Bot'],
    ['@Box Bot grant', 'Box Bot'],
  ] as const) {
    await app.chat.send(prompt);
    await press('Allow');
    await app.chat.said(bot, 'High tide').waitFor();
  }
});

test('keys typed as a form disappears don’t end up in the prompt', async () => {
  await app.chat.botRow('Box Bot').click();
  await app.chat.send('form');
  const field = log().getByRole('textbox', { name: 'Door code' });
  await field.click();
  await app.page.keyboard.type('24');
  await button('Show Door code').click();
  await app.page.keyboard.type('68-');
  expect(await field.inputValue()).toBe('2468-');
  const phone = await openTestApp(app.cloud);
  const entries = await app.cloud.control.entries({ email, agentId: botIds.box });
  const entryId = entries.findLast(({ message }) => message)?.id;
  await phone.command('dismissUserForm', { agentId: botIds.box, entryId, mode: 'dismissed' });
  await field.waitFor({ state: 'detached' });
  await app.page.keyboard.type('garden\n');
  await app.chat.turnEnds();
  expect([await app.chat.draft(), await app.chat.said('You', 'garden').count()]).toEqual(['', 0]);
});

test('no card number, password or secret is kept anywhere', async () => {
  expect(secrets).toHaveLength(5);
  await app.quit();
  // The browser's profile lies in the data folder.
  expect(findTexts(app.dataFolder, secrets)).toEqual([]);
  const records = app.installation.log.text() + JSON.stringify(await app.cloud.control.calls());
  expect(secrets.filter((secret) => records.includes(secret))).toEqual([]);
});
