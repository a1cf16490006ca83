import { expect, test } from 'vitest';
import { backendRefusal } from '../src/local-cloud/serving/faults.ts';
import { accessibilityFaults } from './harness/accessibilityFaults.ts';
import { consentPages } from './harness/consentPages.ts';
import { askHost } from './harness/hostCalls.ts';
import { journey } from './harness/journey.ts';
import { requestCards } from './harness/requestCards.ts';

const app = journey({ world: 'everyday', signedIn: true, expects: ['meeting-server-leave'] });
const pages = consentPages(app);
const cards = requestCards(app);
const button = (name: string | RegExp) => app.page.getByRole('button', { name });
const unavailable = backendRefusal('unavailable');

test('installed plugins still show while the marketplace can’t be loaded', async () => {
  const { control } = app.cloud;
  await control.setFault({ call: 'ListMarketplacePlugins', does: unavailable });
  await button('Marketplace').click();
  await app.page.getByText('Couldn’t load the marketplace').waitFor();
  await button('Installed').click();
  await button(/^Almanac/).waitFor();
  await control.clearFaults();
  await button('Discover').click();
  // The page also tries again by itself, and may have been faster.
  await button('Retry')
    .or(button(/^Weather station/))
    .first()
    .waitFor();
  await button('Retry').evaluateAll((all: HTMLElement[]) => all[0]?.click());
  await button(/^Weather station/).waitFor();
  expect(await accessibilityFaults(app.page)).toEqual([]);
});

test.each(['Escape', 'Control+['])(
  '%s leads from a plugin’s page back to where it was opened',
  async (key) => {
    const { page } = app;
    // Further down than what is drawn first.
    const row = button(/^Signpost/);
    await row.press('Enter');
    // The focus on the heading makes a screen reader say which page has opened.
    await page.getByRole('heading', { name: 'Signpost' }).and(page.locator(':focus')).waitFor();
    await page.keyboard.press(key);
    await row.and(page.locator(':focus')).waitFor();
  },
);

test('a plugin is added with the values that it asks for', async () => {
  const { page } = app;
  const { control } = app.cloud;
  await button('Add Weather station').click();
  await button('Add plugin').click();
  await page.getByText('This field is required.').first().waitFor();
  const station = page.getByLabel('Station', { exact: true });
  await page.getByLabel('Key').fill('secret');
  await station.fill(' roof');
  await control.setFault({ call: 'InstallUserPlugin', times: 1, does: unavailable });
  await page.keyboard.press('Enter');
  await page.getByText('That didn’t work. Try again.').waitFor();
  await page.keyboard.type('s ');
  expect(await station.inputValue()).toBe(' roofs ');
  await page.keyboard.press('Enter');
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
  await button('Remove').first().press('Enter');
  await app.page.getByText('Weather station is removed').waitFor();
  await app.page.getByRole('button', { name: 'Add', exact: true }).waitFor();
});

test('a link opens a plugin’s page, but adds nothing by itself', async () => {
  const second = await app.installation.launch('orvobot://app/v1/plugin/add?id=4113');
  await second.exit;
  await app.page.getByRole('heading', { name: 'Plumnote' }).waitFor();
  // Any web page may have sent the link, just before the user's next Enter.
  const add = app.page.getByRole('button', { name: 'Add', exact: true });
  await add.waitFor();
  expect(await add.evaluate((button) => button === document.activeElement)).toBe(false);
  expect(await app.cloud.control.calls({ call: 'InstallUserPlugin' })).toHaveLength(2);
});

test('connecting a service first asks for the account’s region, and to turn on privacy mode', async () => {
  await askHost(app.page, 'allowMivrenTraining');
  await cards.press(button('Money'));
  await button('Add QuickBooks').click();
  await app.page.getByRole('radio', { name: 'Europe' }).click();
  await button('Continue').click();
  await button('Turn on and connect').click();
  await button('Connecting…').waitFor();
  await pages.answerConnector('approve');
  await button(/^QuickBooks/)
    .filter({ hasText: 'Connected' })
    .waitFor();
});

test('a refused sign-in shows in the list and on the plugin’s page, and a cancelled one leaves no message', async () => {
  const { page } = app;
  await button('Discover').click();
  await button('Add Zell').first().press('Enter');
  // The pressed button has gone. The focus is on the row, one Tab before what replaced the button.
  await button(/^Zell Finish/)
    .and(page.locator(':focus'))
    .waitFor();
  await pages.answerConnector('deny');
  await button(/^Zell You didn’t allow access/).click();
  const refusal = page.getByRole('article').getByText('You didn’t allow access');
  await refusal.waitFor();
  await cards.press(button('Retry'));
  await button('Cancel signing in').click();
  await page.getByRole('button', { name: 'Connect', exact: true }).waitFor();
  // The page is still open in the browser.
  await pages.answerConnector('deny').catch(() => {});
  expect(await refusal.count()).toBe(0);
});

test('an invalid MCP server description is refused with the reason, and what was typed stays', async () => {
  const { page } = app;
  await page.getByRole('button', { name: 'Add your own' }).click();
  await page.getByRole('radio', { name: 'JSON' }).click();
  const json = page.getByLabel('MCP server JSON');
  const add = page.getByRole('button', { name: 'Add plugin' });
  await json.fill('{"sample tools": {"command": "sample-mcp-server",}}');
  await add.click();
  await page.getByText('can’t be read as an MCP server').waitFor();
  await json.fill('{"sample tools": {"command": "sample-mcp-server"}}');
  await add.click();
  await page.getByText('You already have a connector named').waitFor();
  await button('Discover').click();
  await button('Add your own').click();

  await page.getByRole('radio', { name: 'Form' }).click();
  expect(await page.getByLabel('Command', { exact: true }).inputValue()).toBe('sample-mcp-server');
  await page.getByLabel('Name').fill('Bench');
  await page.keyboard.press('Enter');
  await page.getByRole('heading', { name: 'Installed' }).waitFor();
  await page
    .getByRole('button', { name: /^Bench/ })
    .filter({ hasText: 'Connected' })
    .waitFor();
});

test('instructions for a connector stay in their field until they are saved', async () => {
  const { page } = app;
  await page.getByRole('button', { name: /^Sample tools/ }).click();
  await button('Add instructions').click();
  const field = page.getByLabel('Instructions for Sample tools');
  await field.fill('Round to tens');
  await page.keyboard.press('Escape');
  await button('Add instructions').and(page.locator(':focus')).press('Enter');
  expect(await field.inputValue()).toBe('Round to tens');
  await button('Save').click();
  await button('Edit instructions').waitFor();
  await page.getByText('Round to tens').waitFor();
  expect(await accessibilityFaults(page)).toEqual([]);
});

test('a bank whose link was refused can be tried again', async () => {
  const { page } = app;
  await page.getByRole('button', { name: 'Money', exact: true }).click();
  await page.getByRole('button', { name: /^Banks/ }).click();
  await cards.press(page.getByRole('button', { name: 'Add', exact: true }));
  const link = page.getByRole('button', { name: 'Link a bank' });
  await link.click();
  await pages.answerConnector('deny');
  await page.getByText('No bank was linked').waitFor();
  await link.waitFor();
});

test('a Bot uses a connector’s tools, which also give links their titles', async () => {
  await app.page.getByRole('button', { name: 'Back to chats' }).click();
  await app.chat.botRow('Juniper').click();
  await app.chat.send('mcp add 2 3');
  await app.page
    .getByRole('article', { name: 'Juniper' })
    .filter({ hasText: /^5\W+add of Sample/ })
    .waitFor();
  await app.chat.send('mcp get_issue ada garden 4');
  const link = app.page.getByRole('link', { name: 'github.com/ada/garden/issues/4' });
  await link.waitFor();
  await app.chat.turnEnds();
  await link.hover();
  await app.page.locator('.tamb-link-hover-card').getByText('Mend the gate').waitFor();
});

test('a plugin that the team has installed connects once the user allows a Bot to use it', async () => {
  await app.chat.send('connect Press room');
  const card = app.page.getByRole('region', { name: 'Press room', exact: true });
  await cards.press(card.getByRole('button', { name: 'Connect' }));
  await card.getByText('Ask a Bot to use Press room').waitFor();
  await app.chat.send('mcp Press room: add 2 5');
  await cards.press('Allow');
  await app.page
    .getByRole('article', { name: 'Juniper' })
    .filter({ hasText: /^7\W+add of Press room/ })
    .waitFor();
  await card.getByText('Connected', { exact: true }).waitFor();
});

test('the user can link a bank when a Bot asks for it', async () => {
  await app.chat.send('connect Banks');
  const card = app.page.getByRole('region', { name: 'Banks' });
  await card.getByRole('button', { name: 'Link a bank' }).click();
  await pages.answerConnector('approve');
  await card.getByText('Connected', { exact: true }).waitFor();
});

test('a Bot asks before it uses a tool that needs approval, and can’t use one that is turned off', async () => {
  const { servers } = await askHost(app.page, 'getMcpState');
  const serverId = servers.find(({ name }) => name === 'Sample tools')!.id;
  await askHost(app.page, 'setMcpToolPermissions', { serverId, tools: { add: 'needs_approval' } });
  await app.chat.send('mcp add 20 3');
  await cards.press('Allow once');
  await app.page
    .getByRole('article', { name: 'Juniper' })
    .filter({ hasText: /^23\W+add.*You told me: “Round to tens”/s })
    .waitFor();

  await askHost(app.page, 'setMcpToolPermissions', { serverId, tools: { add: 'blocked' } });
  await app.chat.send('mcp add 2 3');
  await app.chat.said('Juniper', 'Tool "add" is disabled for "Sample tools".').waitFor();
});

test('a code host is connected only by the link of a sign-in that this app began, and only once', async () => {
  const follow = async (link = '') => (await app.installation.launch(link)).exit;
  const completions = async () => (await app.cloud.control.calls({ call: 'completeGithubConnect' })).length;
  await app.chat.send('code-host');
  const hosts = app.page.getByRole('region', { name: 'Where is your code?' });
  const connect = hosts.getByRole('group', { name: 'GitHub' }).getByRole('button', { name: 'Connect' });
  await connect.click();
  const refusal = await pages.answer('/code-hosts/', 'refuse');
  await follow(refusal?.replace(/\w{32}&/, `${'a'.repeat(32)}&`));
  await hosts.getByText('Finish connecting GitHub').waitFor();
  await follow(refusal);
  await hosts.getByText('You didn’t allow it').waitFor();

  await connect.click();
  const link = await pages.answer('/code-hosts/', 'all');
  await follow(link);
  await app.page.getByRole('region', { name: 'GitHub' }).getByText('Connected').waitFor();
  await follow(link);
  expect(await completions()).toBe(1);
});

test('the Slack card and dialog show what the Slack admin decides about a Bot’s app', async () => {
  await app.chat.send('slack');
  // Hidden while the dialog is open over it.
  const card = app.page.getByRole('region', { name: 'Slack', includeHidden: true });
  const dialog = app.page.getByRole('dialog');
  await card.getByRole('button', { name: 'Connect' }).click();
  await dialog.getByRole('button', { name: 'Connect Slack' }).click();
  await pages.answer('/slack/authorize', 'T0COASTPATH');
  await pages.answer('/slack/request', 'send');
  await dialog.getByText('Requested on').waitFor();
  expect(await accessibilityFaults(app.page)).toEqual([]);
  await card.getByText('has to approve it').waitFor();
  await pages.answerAgain('/slack/request', 'deny');
  await dialog.getByText('Coast Path Volunteers said no').waitFor();
  await app.page.keyboard.press('Escape');
  await card.getByText('Your Slack admin said no').waitFor();
});

const dialog = () => app.page.getByRole('dialog');
const saying = (words: string | RegExp) => dialog().getByText(words).waitFor();

async function askForCode(number = '+44 7700 900418'): Promise<void> {
  await button('Link…').click();
  await dialog().locator('input[type="tel"]:focus').waitFor();
  await app.page.keyboard.type(`${number}\n`);
}

test('phones can be linked by keyboard, also after wrong codes, with a new code, and if the reply is lost', async () => {
  await app.cloud.control.setHabits({ texting: { resendMs: 1000 } });
  await button('Details of Juniper').last().waitFor();
  await app.page.keyboard.press('Control+,');
  await askForCode();
  await saying('Type the code');
  for (const [code, left] of [
    ['111111', '2 tries left'],
    ['222222', '1 try left'],
  ] as const) {
    await app.page.keyboard.type(code);
    await saying(new RegExp(left));
  }
  expect(await accessibilityFaults(app.page)).toEqual([]);
  await button('Didn’t get it?').click();
  await button('Send again').click();
  await saying('Type the code');
  await app.page.keyboard.type('123456');
  await saying('You can text Juniper now');
  await app.page.keyboard.press('Enter');
  // The dialog shows the number too, so it has to be gone first.
  await dialog().getByText('You can text Juniper now').waitFor({ state: 'detached' });
  await app.page.getByText('+1 202 555 0100').waitFor();
  await askForCode();
  await saying('Already linked');
  await app.page.keyboard.press('Escape');
  await dialog().getByText('Already linked').waitFor({ state: 'detached' });
  await button('Link…').and(app.page.locator(':focus')).waitFor();

  await askForCode('+44 7700 900420');
  await saying('Type the code');
  const confirming = { call: 'ConfirmOrvoBotMessagingPhoneCode', times: 1 };
  await app.cloud.control.setFault({ ...confirming, does: { kind: 'answer', status: 503 } });
  await app.page.keyboard.type('123456');
  await saying('Couldn’t reach the service');
  await app.cloud.control.setFault({ ...confirming, does: { kind: 'lose-reply' } });
  await app.page.keyboard.press('Enter');
  await saying('You can text Juniper now');
  await button('Done').press('Enter');
  await dialog().getByText('You can text Juniper now').waitFor({ state: 'detached' });
  await app.page.keyboard.press('Escape');
  await dialog().waitFor({ state: 'detached' });
});

test('during a call, a Bot’s camera can be turned off but not on, and a failed leave is reported', async () => {
  await app.chat.send('meeting');
  await button('Details of Juniper').last().click();
  await app.page.getByRole('tab', { name: 'Meetings' }).click();
  await app.page.getByText('In the call').waitFor();
  const choose = async (item: string) => {
    await app.page.getByRole('button', { name: /House meeting/ }).click();
    await app.page.getByRole('menuitem', { name: item }).click();
  };
  await choose('Turn Off Camera');
  await app.page.getByRole('button', { name: /House meeting/ }).click();
  await app.page.getByText('Quit and rejoin to turn it back on').waitFor();
  await app.page.keyboard.press('Escape');
  await app.cloud.control.setFault({
    call: 'LeaveOrvoBotServerMeeting',
    times: 1,
    does: { kind: 'answer', status: 503 },
  });
  await choose('Quit Meeting');
  await button('Quit Meeting').click();
  await app.page.getByText('Your Bot couldn’t leave “House meeting”. Try again').waitFor();
  // As if another manager had been quicker.
  await app.cloud.control.setFault({
    call: 'LeaveOrvoBotServerMeeting',
    times: 1,
    does: { kind: 'lose-reply' },
  });
  await button('Quit Meeting').click();
  await app.page.getByText('Your Bot is no longer attending “House meeting”').waitFor();
  await app.page.getByRole('heading', { name: 'Past meetings' }).waitFor();
});
