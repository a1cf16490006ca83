import { describe, expect, test } from 'vitest';
import { backendRefusal } from '../src/local-cloud/serving/faults.ts';
import { findTexts } from './harness/findTexts.ts';
import { askHost } from './harness/hostCalls.ts';
import { journey } from './harness/journey.ts';
import { requestCards } from './harness/requestCards.ts';

const app = journey({ world: {}, signedIn: true });
const { log, button } = requestCards(app);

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
