import { expect, test } from 'vitest';
import { backendRefusal } from '../src/local-cloud/serving/faults.ts';
import { PHOTOGRAPHED_CARD } from '../src/local-cloud/vault/lookupMethods.ts';
import { accessibilityFaults } from './harness/accessibilityFaults.ts';
import { findTexts } from './harness/findTexts.ts';
import { askHost } from './harness/hostCalls.ts';
import { journey } from './harness/journey.ts';
import { until } from './harness/until.ts';

const app = journey({ world: 'everyday', signedIn: true });
const { number } = PHOTOGRAPHED_CARD;
const importedNumber = '378282246310005';
const password = 'ebb-tide-4c1d';
const unsavedPassword = 'slack-water-5e0f';
const importedPassword = 'spring-tide-9b2e';
const serviceAccountToken = 'ops_neap-tide-7d3a';

const button = (name: string | RegExp) => app.page.getByRole('button', { name, exact: true });
const focused = (control: ReturnType<typeof button>) => control.and(app.page.locator(':focus'));
/** The settings are a dialog too. */
const dialog = () => app.page.getByRole('dialog').last();
const countOf = async (call: string) => (await app.cloud.control.calls({ call })).length;
const newItem = async (kind: string) => {
  // Until the vault has loaded, this button takes no key, and the one that closes the settings would get it.
  await app.page.getByRole('button', { name: 'New item', exact: true, disabled: false }).press('Enter');
  await app.page.getByRole('menuitem', { name: kind }).press('Enter');
};

const openVault = async () => {
  await app.page.keyboard.press('Control+k');
  await app.page.getByPlaceholder('Search Bots, messages and commands').fill('open vault');
  await app.page.getByRole('option', { name: 'Open Vault' }).waitFor();
  await app.page.keyboard.press('Enter');
};

test('a login entered by keyboard is saved once, even if the reply is lost', async () => {
  await app.chat.botRow('Juniper').click();
  await openVault();
  // A moment after the settings show, their title has the focus, and with it the keys scroll.
  await focused(app.page.getByRole('heading', { name: 'Vault' })).waitFor();
  await newItem('Login');
  await app.page.getByRole('dialog', { name: 'New login' }).locator('input:focus').waitFor();
  for (const text of ['tide.example', 'mira', password]) {
    await app.page.keyboard.type(text);
    await app.page.keyboard.press('Tab');
  }
  await app.cloud.control.setFault({
    call: 'PutOrvoBotVaultCredential',
    times: 1,
    does: { kind: 'lose-reply' },
  });
  await focused(dialog().getByLabel(/^Name/)).press('Enter');
  await button('View login for tide.example (mira)').waitFor();
  await app.page.getByRole('dialog', { name: 'New login' }).waitFor({ state: 'detached' });
  expect(await countOf('PutOrvoBotVaultCredential')).toBe(1);
  expect(await app.page.content()).not.toContain(password);
  expect(await accessibilityFaults(app.page)).toEqual([]);
});

test('a form that a shortcut closes keeps what was typed, and Escape asks before discarding it', async () => {
  await newItem('Login');
  await dialog().getByLabel('Username').fill('mira');
  await dialog().getByLabel('Password', { exact: true }).fill(unsavedPassword);
  await app.page.keyboard.press('Control+,');
  await dialog().getByLabel('Username').waitFor({ state: 'detached' });
  await openVault();
  await newItem('Login');
  expect(await dialog().getByLabel('Password', { exact: true }).inputValue()).toBe(unsavedPassword);
  expect(await app.page.content()).not.toContain(unsavedPassword);
  await app.page.keyboard.press('Escape');
  await button('Discard').press('Enter');
  await newItem('Login');
  expect(await dialog().getByLabel('Username').inputValue()).toBe('');
  await app.page.keyboard.press('Escape');

  const search = app.page.getByRole('searchbox', { name: 'Search Vault' });
  await search.fill('tide');
  await app.page.getByRole('radio', { name: /^Contact info/ }).click();
  await app.page.getByText('Nothing matches').waitFor();
  expect(await search.inputValue()).toBe('tide');
  await search.press('Escape');
  await app.page.getByRole('radio', { name: /^All/ }).click();
});

test('a card can be filled in from a photo, and a retry repeats only what failed', async () => {
  await newItem('Payment card');
  const photo = { name: 'card.png', mimeType: 'image/png', buffer: await app.page.screenshot() };
  await dialog().locator('input[type="file"]').setInputFiles(photo);
  await dialog().getByText('Read from your photo').waitFor();
  await dialog().getByLabel('Billing address').selectOption('Add a billing address');
  await dialog().getByLabel('Street').fill('9 Quay Street');
  expect(await accessibilityFaults(app.page)).toEqual([]);
  await app.cloud.control.setFault({
    call: 'CreateOrvoBotVaultCard',
    times: 1,
    does: backendRefusal('failed_precondition', { message: `Can’t take ${number}` }),
  });
  await dialog().getByLabel('Expiry').press('Enter');
  await dialog().getByRole('alert').getByText('Can’t take').waitFor();
  await app.page.keyboard.press('Enter');
  await button('Edit Visa ending 5556').waitFor();
  await button('Edit 9 Quay Street').waitFor();
  expect([await countOf('PutOrvoBotVaultItem'), await countOf('CreateOrvoBotVaultCard')]).toEqual([1, 2]);
  expect(await app.page.content()).not.toContain(number);

  await button('Edit 9 Quay Street').click();
  await dialog().getByLabel('Label').fill('The quay');
  await button('Save').click();
  await button('Edit The quay').waitFor();
});

test('a click beside the dialog closes only the suggested addresses, and typing goes on in the street field', async () => {
  await newItem('Contact info');
  const street = dialog().getByLabel('Street');
  const suggested = app.page.getByRole('listbox', { name: 'Suggested addresses' });
  await street.fill('120 Al');
  await suggested.waitFor();
  await app.page.mouse.click(9, 9);
  await suggested.waitFor({ state: 'detached' });
  await app.page.keyboard.type('der');
  await suggested.waitFor();
  await app.page.keyboard.press('Escape');
  await suggested.waitFor({ state: 'detached' });
  expect(await street.inputValue()).toBe('120 Alder');
  await app.page.keyboard.press('Escape');
  await button('Discard').press('Enter');
});

test('an import counts each line once, and adds nothing the second time', async () => {
  const note = (expiry: string) =>
    `http://sn,,,"NoteType:Credit Card\nNumber:${importedNumber}\nExpiration Date:${expiry}",,`;
  const file = [
    'url,username,password,extra,name,grouping',
    `https://tide.example,mira,${importedPassword},,Tide,`,
    `https://rail.example,mira,${importedPassword},,Rail,`,
    `https://rail.example,mira,${importedPassword},,Rail again,`,
    `https://shop.example,mira,${importedPassword},,refuse,`,
    note('May,2031'),
    note('May,2020'),
  ].join('\n');
  const importFile = async () => {
    await newItem('Import');
    await app.page
      .getByLabel('CSV file')
      .setInputFiles({ name: 'export.csv', mimeType: 'text/csv', buffer: Buffer.from(file) });
    await focused(button(/^Import \d+ items?$/)).press('Enter');
    await dialog().getByText('Import summary').waitFor();
    const lines = await dialog().getByRole('status').locator('p').allTextContents();
    await focused(button('Done')).press('Enter');
    return lines;
  };
  expect(await importFile()).toEqual([
    'Imported 1 login and 1 card',
    'Skipped 2 items already in your vault',
    "2 items couldn't be imported",
  ]);
  await app.cloud.control.setHabits({ isVaultFull: true });
  expect(await importFile()).toEqual([
    'Imported 0 logins',
    'Skipped 4 items already in your vault',
    "2 items couldn't be imported",
  ]);
});

test('a link opens a vault item, where keys typed at once change nothing', async () => {
  const items = await askHost(app.page, 'listOrvoBotVaultCredentials');
  const studio = items.find(({ title }) => title === 'Studio');
  await app.page.keyboard.press('Escape');
  const second = await app.installation.launch(`orvobot://app/v1/vault?id=${studio?.id}`);
  await second.exit;
  const shown = app.page.getByRole('dialog', { name: 'Studio' });
  await shown.getByLabel('City').waitFor();
  await app.page.keyboard.type('x\n');
  expect(await shown.getByLabel('Label').inputValue()).toBe('Studio');
});

test('a Bot gets the login that the user was shown, and no other', async () => {
  await app.page.keyboard.press('Escape');
  // A key pressed before the dialog has closed still goes to the item.
  await app.page.getByRole('dialog', { name: 'Studio' }).waitFor({ state: 'detached' });
  await app.page.keyboard.press('Escape');
  await app.chat.send('login vault');
  await app.page.getByRole('heading', { name: 'Sign in to tide.example for you?' }).waitFor();
  const login = (await askHost(app.page, 'listOrvoBotVaultCredentials')).find(
    ({ username }) => username === 'mira',
  );
  await askHost(app.page, 'putOrvoBotVaultCredential', { ...login!, title: 'Another', password: '' });
  await button('Approve').press('Enter');
  await app.page.getByText('This login has changed since').waitFor();
  await app.page.getByText('Couldn’t find this login in Orvo Bot’s vault').waitFor();
  await button('Deny').press('Enter');
  await app.chat.said('Juniper', 'I’ll do without').waitFor();
  await app.chat.send('login vault');
  await button('Approve').press('Enter');
  await app.chat.said('Juniper', 'never saw the password').waitFor();
});

test('1Password connects in a window of its own, and closing that window connects nothing', async () => {
  const sitePages = () =>
    app.page
      .context()
      .browser()!
      .contexts()
      .flatMap((context) => context.pages())
      .filter((page) => page.url().includes('/onepassword/'));
  const loginPage = () => until('1Password’s page', () => sitePages()[0]);
  await app.chat.send('login 1password');
  await button('Connect').press('Enter');
  await (await loginPage()).close();
  await app.page.getByText('The page was closed. Nothing was connected.').waitFor();
  await button('Retry').press('Enter');
  const allow = (await loginPage()).getByRole('button', { name: 'Allow', exact: true });
  // The window may be gone before the driver hears that it has clicked.
  await allow.click().catch(() => {});
  await button('Disconnect ada.lovelace@example.test').waitFor();
  await expect.poll(sitePages).toEqual([]);
  expect(await accessibilityFaults(app.page)).toEqual([]);

  const token = { serviceAccountToken };
  await askHost(app.page, 'setOnePasswordPreviousIntegration', { usePreviousIntegration: true });
  expect((await askHost(app.page, 'startCredentialMint', token)).connections).toHaveLength(1);
});

test('no password or card number is kept anywhere', async () => {
  const secrets = [
    ...[number, importedNumber],
    ...[password, unsavedPassword, importedPassword, serviceAccountToken],
  ];
  await app.quit();
  // The browser's profile lies in the data folder.
  expect(findTexts(app.dataFolder, secrets)).toEqual([]);
  const records = app.installation.log.text() + JSON.stringify(await app.cloud.control.calls());
  expect(secrets.filter((secret) => records.includes(secret))).toEqual([]);
});
