import { expect, test } from 'vitest';
import type { UpdateStatus } from '../src/contracts/host/updateStatus.ts';
import { botIds } from '../src/local-cloud/world/setup/startingIds.ts';
import { accessibilityFaults } from './harness/accessibilityFaults.ts';
import { askHost } from './harness/hostCalls.ts';
import { journey } from './harness/journey.ts';
import { freePort } from './harness/pagesPort.ts';
import { requestCards } from './harness/requestCards.ts';

const port = await freePort();
const app = journey({
  world: 'everyday',
  signedIn: true,
  env: { TAMB_DEV_CONTROL_PORT: String(port), TAMB_DEV_CAPABILITY: '1' },
});

const gone = { state: 'detached' } as const;
const button = (name: string | RegExp) => app.page.getByRole('button', { name, exact: true });

async function showUpdate(state: UpdateStatus['state'], more: Partial<UpdateStatus> = {}) {
  const status: UpdateStatus = {
    delivery: 'feed',
    currentVersion: '1.18.0',
    currentTrack: 'stable',
    trackOverride: null,
    buildDefaultTrack: null,
    availableTracks: ['stable', 'nightly'],
    isTrackManagedByPolicy: false,
    isBelowMinimumVersion: false,
    autoUpdateWhenIdle: true,
    ...more,
    state,
  };
  const reply = await fetch(`http://127.0.0.1:${port}/update-status`, {
    method: 'POST',
    headers: { 'content-type': 'application/json' },
    body: JSON.stringify(status),
  });
  expect(reply.ok).toBe(true);
}

test('an update that is ready shows in the sidebar, the menu, the palette and the settings', async () => {
  await app.chat.field.waitFor();
  const pill = button('Update');
  // The window hears of updates once its start is over.
  await expect
    .poll(async () => {
      await showUpdate({ type: 'ready', version: '1.19.0' });
      return pill.isVisible();
    })
    .toBe(true);
  await button('Ada Lovelace').click();
  await app.page.getByRole('menuitem', { name: /Restart to Update/ }).waitFor();
  await app.page.keyboard.press('Escape');

  await app.chat.search('restart to');
  await app.page.keyboard.press('Enter');
  const question = app.page.getByRole('alertdialog', { name: 'Update ready' });
  await question.getByText('Orvo Bot 1.19.0').waitFor();
  await showUpdate({ type: 'ready', version: '1.20.0' });
  await question.getByText('Orvo Bot 1.20.0').waitFor();
  await app.page.keyboard.press('Escape');

  await app.chat.search('update track');
  await app.page.keyboard.press('Enter');
  await button('Restart to Apply').waitFor();
  await showUpdate({ type: 'idle', lastCheck: { result: 'up-to-date' } });
  await button('Check for Updates').waitFor();
  await app.page.keyboard.press('Escape');
  await pill.waitFor(gone);
});

test('restarting for an update asks before it discards what was typed into a card', async () => {
  await app.chat.botRow('Marlow').click();
  await app.chat.send('form');
  const field = app.page.getByRole('log').getByRole('textbox', { name: 'Door code' });
  await field.fill('2468');
  await showUpdate({ type: 'ready', version: '1.19.0' });
  await button('Update').click();
  const question = app.page.getByRole('alertdialog', { name: 'Discard your changes?' });
  await question.getByRole('button', { name: 'Cancel' }).click();
  await question.waitFor(gone);
  expect(await field.inputValue()).toBe('2468');

  // The same holds for a chat's own window.
  const [popout] = await Promise.all([
    app.page.context().waitForEvent('page'),
    askHost(app.page, 'openChatPopout', { agentId: botIds.marlow, at: null }),
  ]);
  await popout.getByRole('log').getByRole('textbox', { name: 'Door code' }).fill('1357');
  await field.fill('');
  await button('Update').click();
  await question.getByRole('button', { name: 'Cancel' }).click();
  await question.waitFor(gone);
  await popout.close();
  await showUpdate({ type: 'idle' });
});

test('a version that is too old is blocked by a dialog, which shows package users the update command', async () => {
  await showUpdate(
    { type: 'idle' },
    {
      isBelowMinimumVersion: true,
      delivery: 'package-manager',
      manualUpdate: { kind: 'package', format: 'deb', repository: 'present' },
    },
  );
  const cover = app.page.getByRole('dialog', { name: 'Orvo Bot needs an update' });
  await cover.getByText('sudo apt update && sudo apt install orvo-bot').waitFor();
  expect(await accessibilityFaults(app.page)).toEqual([]);
  await app.page.keyboard.press('Escape');
  await app.page.keyboard.press('Control+k');
  await app.page.keyboard.press('Control+,');
  await cover.waitFor();
  expect(await app.page.getByRole('dialog').count()).toBe(1);
  await showUpdate({ type: 'idle' });
  await cover.waitFor(gone);
});

test('a link opens its setting, and general settings apply at once and after a restart', async () => {
  const second = await app.installation.launch('orvobot://app/v1/settings?id=network-debugger');
  await second.exit;
  await button('Import').waitFor();
  expect(await accessibilityFaults(app.page)).toEqual([]);
  const setting = app.page.locator('[data-anchor="network-debugger"]');
  const height = await app.page.evaluate(() => innerHeight);
  // Settings that load above it push it down for a moment.
  await expect.poll(async () => (await setting.boundingBox())!.y).toBeLessThan(height);
  // What a link from outside opens takes no press at first.
  const opened = (await setting.elementHandle())!;
  await requestCards(app).press(button('General'));
  // The pane is opened anew, which would close a form that was opened before.
  await expect.poll(() => opened.evaluate((element) => element.isConnected)).toBe(false);
  const spelling = app.page.getByRole('switch', { name: 'Check Spelling While Typing' });
  await spelling.click();
  await expect.poll(() => app.page.evaluate(() => document.documentElement.spellcheck)).toBe(false);

  const acceleration = app.page.getByRole('switch', { name: 'Use hardware acceleration' });
  await acceleration.click();
  const ruleField = app.page.getByRole('textbox', { name: 'Rule' });
  await button('Add rule').click();
  await ruleField.fill('Half a rule, which a restart would throw away');
  await button('Restart Now').click();
  const question = app.page.getByRole('alertdialog', { name: 'Discard your changes?' });
  await question.getByRole('button', { name: 'Cancel' }).click();
  await question.waitFor(gone);
  await button('Cancel').click();
  await acceleration.click();
  await button('Restart Now').waitFor(gone);

  const write = async (rule: string) => {
    await button('Add rule').click();
    await ruleField.fill(rule);
    await app.page.keyboard.press('Enter');
  };
  await write('Write to strangers');
  await ruleField.waitFor(gone);
  await write('Write to strangers');
  await app.page.getByText('You already have this rule.').waitFor();
  await app.page.keyboard.press('Escape');
  await button('More actions for rule Write to strangers').click();
  await app.page.getByRole('menuitem', { name: 'Edit rule' }).click();
  await app.page.getByRole('radio', { name: 'Allow without Asking' }).click();
  await button('Save rule').click();
  await ruleField.waitFor(gone);

  const teamRule = 'Send anything to people outside of Harbour Studio, in whatever form';
  await app.cloud.control.setHabits({
    computer: { teamRules: { combine: 'adds', askFirst: [teamRule] } },
  });
  await app.quit();
  await app.start();
  await app.chat.field.waitFor();
  expect(await askHost(app.page, 'getSpellCheckEnabled')).toBe(false);
  const { allowInstructions, blockInstructions } = await askHost(app.page, 'getAutoReviewInstructions');
  expect([allowInstructions, blockInstructions]).toEqual([['Write to strangers'], []]);
  await expect.poll(() => app.page.evaluate(() => document.documentElement.spellcheck)).toBe(false);

  await app.chat.search('custom rules');
  await app.page.keyboard.press('Enter');
  const rules = app.page.getByRole('table', { name: 'Custom Rules' }).getByRole('row');
  await rules.filter({ hasText: teamRule }).getByLabel('Your team’s rule').waitFor();
  expect(await rules.filter({ hasText: teamRule }).getByRole('button').count()).toBe(0);
});

test('a setting changed in one window applies in the others, and one that failed to load can be retried', async () => {
  const [popout] = await Promise.all([
    app.page.context().waitForEvent('page'),
    askHost(app.page, 'openChatPopout', { agentId: botIds.marlow, at: null }),
  ]);
  await popout.getByRole('log').waitFor();
  await app.page.getByRole('switch', { name: 'Bot color in chat' }).click();
  await popout.locator('[style*="--tamb-bubble-user"]').waitFor({ state: 'attached' });

  // Otherwise, this window may run into the fault that is meant for the other one.
  await button('Add passkey').waitFor();
  await app.cloud.control.setFault({ call: 'ListPasskeys', times: 1, does: { kind: 'answer', status: 500 } });
  // Without a network, which a test computer needn't have, the window would wait for one and say nothing.
  await popout.evaluate(() => {
    Object.defineProperty(navigator, 'onLine', { value: true });
    dispatchEvent(new Event('online'));
  });
  await popout.keyboard.press('Control+,');
  // Content that loads above moves the button, and a click that began before would be lost.
  await popout.getByRole('button', { name: 'Try again' }).press('Enter');
  await popout.getByRole('button', { name: 'Add passkey' }).waitFor();

  const beside = { name: 'Open Threads Beside the Main Chat' };
  const before = await app.page.getByRole('switch', beside).isChecked();
  await popout.getByRole('switch', beside).click();
  await expect.poll(() => app.page.getByRole('switch', beside).isChecked()).toBe(!before);
  await popout.close();
});

test('letting Bots do everything unasked needs a confirmation, also when auto-review is turned back on', async () => {
  const autoReview = app.page.getByRole('switch', { name: /^Check what Bots do/ });
  const question = app.page.getByRole('alertdialog', { name: 'Let Bots do everything without asking?' });
  const isOn = async () => (await askHost(app.page, 'getAutoReviewInstructions')).isEnabled;
  await autoReview.click();
  // While the switch is being saved, the choice below takes no press.
  await expect.poll(() => autoReview.isEnabled()).toBe(true);
  await app.page.getByRole('combobox', { name: 'Approvals' }).click();
  await app.page.getByRole('option', { name: 'Run everything' }).click();
  await question.getByRole('button', { name: 'Run everything' }).click();
  await app.page.getByText('You’re asked only where your rules say so').waitFor();
  await autoReview.click();
  await expect.poll(isOn).toBe(false);
  await autoReview.click();
  await question.getByRole('button', { name: 'Cancel' }).click();
  await question.waitFor(gone);
  expect(await isOn()).toBe(false);
  await autoReview.click();
  await question.getByRole('button', { name: 'Run everything' }).click();
  await expect.poll(isOn).toBe(true);
});

test('settings opened by a Bot ignore a press that was meant for the chat, and take the next one', async () => {
  await app.page.keyboard.press('Escape');
  await app.page.getByRole('dialog').waitFor(gone);
  await app.chat.botRow('Marlow').click();
  const isTaken = app.page.evaluate(
    () =>
      new Promise<boolean>((resolve) => {
        const look = new MutationObserver(() => {
          const shown = document.querySelector('[role="dialog"] [role="switch"]');
          if (!shown) return;
          look.disconnect();
          const press = (type: string) =>
            shown.dispatchEvent(new MouseEvent(type, { bubbles: true, cancelable: true, detail: 1 }));
          press('pointerdown');
          resolve(press('click'));
        });
        look.observe(document.body, { subtree: true, childList: true });
      }),
  );
  await app.chat.send('act timezone');
  expect(await isTaken).toBe(false);
  await requestCards(app).press(button('Vault'));
  await app.page.getByRole('heading', { name: 'Vault', level: 1 }).waitFor();
});
