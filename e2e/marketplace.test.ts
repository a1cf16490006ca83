import { expect, test } from 'vitest';
import { backendRefusal } from '../src/local-cloud/serving/faults.ts';
import { accessFaults } from './harness/accessFaults.ts';
import { askHost } from './harness/hostCalls.ts';
import { journey } from './harness/journey.ts';

const app = journey({ world: 'everyday', signedIn: true });
const button = (name: string | RegExp) => app.page.getByRole('button', { name });
const unavailable = backendRefusal('unavailable');

test('what is installed stays while the catalogue can’t be read', async () => {
  const { control } = app.cloud;
  await control.setFault({ call: 'ListMarketplacePlugins', does: unavailable });
  await button('Marketplace').click();
  await app.page.getByText('Couldn’t load the marketplace').waitFor();
  await button('Installed').click();
  await button(/^Almanac/).waitFor();
  await control.clearFaults();
  // The page also tries again by itself, and may have been faster.
  await button('Retry')
    .click({ timeout: 2_000 })
    .catch(() => {});
  await button('Discover').click();
  await button(/^Weather station/).waitFor();
  expect(await accessFaults(app.page)).toEqual([]);
});

test('by keyboard, Escape leads from a plugin’s page back to where it was opened', async () => {
  const { page } = app;
  const row = button(/^Plumnote/);
  await row.press('Enter');
  await page.getByRole('heading', { name: 'Plumnote' }).waitFor();
  await page.keyboard.press('Escape');
  await row.and(page.locator(':focus')).waitFor();
});

test('a plugin is added with the values that it asks for', async () => {
  const { page } = app;
  await button('Add Weather station').click();
  await button('Add plugin').click();
  await page.getByText('This one is needed.').first().waitFor();
  await page.getByLabel('Station', { exact: true }).fill(' roof ');
  await page.getByLabel('Key').fill('secret');
  await button('Add plugin').click();
  await page.getByText('Weather station is added').waitFor();
  await button(/^Weather station/).click();
  await page.getByText('4 of 4 values are filled in').waitFor();
});

test('a plugin whose removal failed is still there, and can be removed', async () => {
  const { control } = app.cloud;
  await control.setFault({ call: 'UninstallUserPlugin', does: unavailable });
  await button('Remove').first().click();
  await app.page.getByText('That didn’t work. Try again.').waitFor();
  await control.clearFaults();
  await button('Remove').first().click();
  await app.page.getByText('Weather station is removed').waitFor();
  await app.page.getByRole('button', { name: 'Add', exact: true }).waitFor();
});

test('a link leads to a plugin, and nothing is added unasked', async () => {
  const second = await app.installation.launch('orvobot://app/v1/plugin/add?id=4113');
  await second.exit;
  await app.page.getByRole('heading', { name: 'Plumnote' }).waitFor();
  // Any web page may have sent the link, just before the user's next Enter.
  const add = app.page.getByRole('button', { name: 'Add', exact: true });
  await add.waitFor();
  expect(await add.evaluate((button) => button === document.activeElement)).toBe(false);
  expect(await app.cloud.control.calls({ call: 'InstallUserPlugin' })).toHaveLength(1);
});

test('a service is signed in to once it is known where its account is, and that it trains no models', async () => {
  await askHost(app.page, 'allowMivrenTraining');
  await button('Money').click();
  await button('Add QuickBooks').click();
  await app.page.getByRole('radio', { name: 'Europe' }).click();
  await button('Continue').click();
  await button('Turn on and connect').click();
  await button('Connecting…').waitFor();
  const consentPage = () => app.openedUrls().find((url) => url.includes('/connect/consent'));
  await expect.poll(consentPage).toBeDefined();
  await fetch(`${consentPage()}&approve=1`);
  await button(/^QuickBooks/)
    .filter({ hasText: 'Connected' })
    .waitFor();
});
