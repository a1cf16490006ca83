import { expect, test } from 'vitest';
import { accessFaults } from './harness/accessFaults.ts';
import { consentPages } from './harness/consentPages.ts';
import { askHost } from './harness/hostCalls.ts';
import { journey } from './harness/journey.ts';

const app = journey({ world: 'everyday', signedIn: true });

test('a Bot uses a connector’s tool, and a link has its title from there', async () => {
  await app.chat.botRow('Juniper').click();
  await app.chat.send('mcp add 2 3');
  await app.page
    .getByRole('article', { name: 'Juniper' })
    .filter({ hasText: /^5\W+add of Sample/ })
    .waitFor();
  await app.chat.send('mcp get_issue ada garden 4');
  await app.page.getByRole('link', { name: 'github.com/ada/garden/issues/4' }).hover();
  await app.page.locator('.tamb-link-hover-card').getByText('Mend the gate').waitFor();
});

test('a tool that is turned off is refused to the Bot', async () => {
  const { servers } = await askHost(app.page, 'getMcpState');
  const serverId = servers.find(({ name }) => name === 'Sample tools')!.id;
  await askHost(app.page, 'setMcpToolPermissions', { serverId, tools: { add: 'blocked' } });
  await app.chat.send('mcp add 2 3');
  await app.chat.said('Juniper', 'Tool "add" is disabled for "Sample tools".').waitFor();
});

test('only the link of a sign-in that this app began connects a code host, and only once', async () => {
  const pages = consentPages(app);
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

test('card and dialog follow what a Slack admin decides about a Bot’s app', async () => {
  const pages = consentPages(app);
  await app.chat.send('slack');
  const card = app.page.getByRole('region', { name: 'Slack' });
  const dialog = app.page.getByRole('dialog');
  await card.getByRole('button', { name: 'Connect' }).click();
  await dialog.getByRole('button', { name: 'Connect Slack' }).click();
  await pages.answer('/slack/authorize', 'T0COASTPATH');
  await pages.answer('/slack/request', 'send');
  await dialog.getByText('Asked on').waitFor();
  expect(await accessFaults(app.page)).toEqual([]);
  await card.getByText('has to approve it').waitFor();
  await pages.answerAgain('/slack/request', 'deny');
  await dialog.getByRole('button', { name: 'Check now' }).click();
  await dialog.getByText('Your Slack admin said no').waitFor();
  await app.page.keyboard.press('Escape');
  await card.getByText('Your Slack admin said no').waitFor();
});

test('what is wrong with a server’s description is said, and what was typed stays', async () => {
  const { page } = app;
  await page.getByRole('button', { name: 'Marketplace' }).click();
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

test('a bank whose link was refused can be tried again', async () => {
  const { page } = app;
  await page.getByRole('button', { name: 'Money' }).click();
  await page.getByRole('button', { name: /^Banks/ }).click();
  await page.getByRole('button', { name: 'Add', exact: true }).click();
  const link = page.getByRole('button', { name: 'Link a bank' });
  await link.click();
  const consentPage = () => app.openedUrls().find((url) => url.includes('/connect/consent'));
  await expect.poll(consentPage).toBeDefined();
  await fetch(`${consentPage()}&deny=1`);
  await page.getByText('No bank was linked').waitFor();
  await link.waitFor();
});
