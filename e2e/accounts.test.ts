import { expect, test } from 'vitest';
import { backendRefusal } from '../src/local-cloud/serving/faults.ts';
import { gatewayPaths } from '../src/contracts/coordinator/gatewayWire.ts';
import { authPaths } from '../src/contracts/host/backendWire.ts';
import { findTexts } from './harness/findTexts.ts';
import { askHost } from './harness/hostCalls.ts';
import { journey } from './harness/journey.ts';
import { until } from './harness/until.ts';

const words = { Ada: 'Ada grows tomatoes', Bob: 'Bob bakes bread' };

const app = journey({
  world: {},
  signedIn: 'ada@example.test',
  // Stands in for a security key that nobody touches.
  env: { TAMB_WEBAUTHN_SIGNER: '/bin/cat' },
});

const switchTo = async (name: string) => {
  await app.chat.chooseInAccountMenu(name);
  await app.chat.account(name).waitFor();
};

/** Notes each time the window shows what the other account wrote. */
const watchForStrangers = () =>
  app.page.evaluate((wordsOf) => {
    const strangers: string[] = [];
    const look = () => {
      const account = document.querySelector('.tamb-agents-sidebar__foot')?.textContent ?? 'nobody';
      const shown = document.body.textContent;
      for (const [name, said] of Object.entries(wordsOf))
        if (shown.includes(said) && !account.includes(name)) strangers.push(`${account} sees: ${shown}`);
    };
    new MutationObserver(look).observe(document, { subtree: true, childList: true, characterData: true });
    Object.assign(globalThis, { strangers });
  }, words);

test('adding an account while the first one’s tokens are being renewed loses neither account', async () => {
  const { control } = app.cloud;
  await watchForStrangers();
  await app.chat.botRow('Server Bot').click();
  await control.setFault({ call: authPaths.refresh, times: 1, does: { kind: 'hold-reply' } });
  const refused = backendRefusal('unauthenticated');
  await control.setFault({ call: 'SendOrvoBotUserMessage', times: 1, does: refused });
  await app.chat.send(words.Ada);
  await control.waitForCalls({ call: authPaths.refresh, count: 1 });

  await app.chat.chooseInAccountMenu('Add account');
  await app.allowNextLogin('bob@example.test');
  await app.chat.account('Bob').waitFor();
  await control.clearFaults();
  await app.chat.botRow('Server Bot').click();
  await app.chat.send(words.Bob);
  // By then, even a busy computer has stored which Bot was chosen.
  await app.chat.said('Server Bot', words.Bob).waitFor();
  await app.chat.field.fill('Half a thought');

  await switchTo('Ada');
  await app.chat.said('Server Bot', words.Ada).waitFor();
  await expect.poll(() => app.chat.said('You', words.Ada).count()).toBe(1);
  expect(await app.chat.draft()).toBe('');
  await switchTo('Bob');
  await app.chat.said('Server Bot', words.Bob).waitFor();
  await expect.poll(app.chat.draft).toBe('Half a thought');
});

test('without the backend, saved Bots still show, and a waiting prompt is sent once it is back', async () => {
  const { control } = app.cloud;
  await control.setReachable({ isReachable: false });
  await app.page.getByText('Your Bots can’t be reached').waitFor();
  await app.chat.send('Bob waits');
  await switchTo('Ada');
  // From her saved roster.
  await app.chat.botRow('Server Bot').waitFor();

  const call = 'EnsureTambBox';
  const count = 1 + (await control.calls({ call })).length;
  await control.setFault({ does: { kind: 'answer', status: 503 } });
  await control.setReachable({ isReachable: true });
  await control.waitForCalls({ call, count });
  await control.clearFaults();
  await app.chat.said('Server Bot', words.Ada).waitFor();
  await switchTo('Bob');
  await app.chat.said('Server Bot', 'Bob waits').waitFor();
});

test('a sleeping box isn’t reported as unreachable, in its own Bots’ chats or a Server Bot’s', async () => {
  const { control } = app.cloud;
  const call = gatewayPaths.events;
  const count = 1 + (await control.calls({ call })).length;
  await control.sleepBox();
  await control.cutEventStreams({ kind: 'drop' });
  await control.waitForCalls({ call, count });
  for (const bot of ['Server Bot', 'Box Bot']) {
    await app.chat.botRow(bot).click();
    await app.page.getByRole('main', { name: bot }).waitFor();
    await app.page.getByText('can’t be reached').first().waitFor({ state: 'detached' });
  }
});

test('the security key window closes once it is answered, or when the user switches accounts', async () => {
  const opened = () => app.page.context().pages().at(1);
  const ask = async () => {
    await app.chat.send('passkey');
    return until('the window', opened);
  };
  await app.chat.botRow('Box Bot').click();
  const deny = (await ask()).getByRole('button', { name: 'Deny' });
  // The window may be gone before the driver hears that it has clicked.
  await deny.click().catch(() => {});
  await app.chat.said('Box Bot', 'I couldn’t sign in').waitFor();
  await expect.poll(opened).toBeUndefined();

  const window = await ask();
  await window.getByRole('button', { name: 'Allow' }).click();
  await window.getByText('Waiting for your key').waitFor();
  await switchTo('Ada');
  await expect.poll(opened).toBeUndefined();
  await switchTo('Bob');
});

test('a new name and photo come back from the backend', async () => {
  const status = await askHost(app.page, 'updateMivrenAccountName', { name: ' Bob  Baker ' });
  await app.page.evaluate(
    async (accountSlot) => {
      const canvas = new OffscreenCanvas(8, 8);
      canvas.getContext('2d');
      const photo = { contentType: 'image/png', bytes: await (await canvas.convertToBlob()).bytes() };
      await tamb.edge.invoke('tamb:main:call:updateMivrenProfilePhoto', { photo, accountSlot });
    },
    status.kind === 'logged-in' && status.authId,
  );
  await app.chat.account('Bob Baker').locator('img').waitFor();
});

test('the two accounts were never mixed up, in the window or in the cloud', async () => {
  expect(await app.page.evaluate('strangers')).toEqual([]);
  const calls = await app.cloud.control.calls();
  const whoSaid = (text: string) =>
    new Set(calls.flatMap(({ account, body }) => (JSON.stringify(body)?.includes(text) && account) || []));
  expect(whoSaid('Ada ')).toEqual(new Set(['ada@example.test']));
  expect(whoSaid('Bob ')).toEqual(new Set(['bob@example.test']));
});

test('signing out offers to continue as the remaining account or sign it out too, and a link waits', async () => {
  await app.chat.chooseInAccountMenu('Sign out');
  const goOn = app.page.getByRole('button', { name: 'Continue as Ada' });
  await goOn.waitFor();
  expect(await app.page.locator('body').textContent()).not.toContain('Bob');
  const second = await app.installation.launch('orvobot://app/v1/settings?id=language');
  await second.exit;
  await goOn.click();
  await app.page.getByRole('dialog', { name: 'Settings' }).waitFor();
  await app.page.keyboard.press('Escape');
  await app.chat.account('Ada').waitFor();

  await app.chat.chooseInAccountMenu('Add account');
  await app.allowNextLogin('bob@example.test');
  await app.chat.account('Bob Baker').waitFor();
  await app.chat.chooseInAccountMenu('Sign out');
  await app.page.getByRole('button', { name: 'Sign out Ada' }).click();
  await goOn.waitFor({ state: 'detached' });
});

test('nothing is left of accounts that have signed out', async () => {
  await app.page.getByRole('button', { name: 'Sign in' }).waitFor();
  expect(await app.page.locator('body').textContent()).not.toMatch(/Bob|Ada/);
  const tokens = await app.cloud.control.issuedTokens();
  await expect.poll(() => findTexts(app.dataFolder, tokens)).toEqual([]);
});
