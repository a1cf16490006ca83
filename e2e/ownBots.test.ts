import { expect, test } from 'vitest';
import { rhys } from '../src/local-cloud/world/setup/everydayTeam.ts';
import { openTestApp } from '../src/local-cloud/testing/testApp.ts';
import { AgentAccessMethods } from '../src/proto/duzaziru/v1/agent_access_pb.js';
import { AgentsMethods } from '../src/proto/duzaziru/v1/agents_pb.js';
import { backendRefusal } from '../src/local-cloud/serving/faults.ts';
import { botIds } from '../src/local-cloud/world/setup/startingIds.ts';
import { accessibilityFaults } from './harness/accessibilityFaults.ts';
import { answerAt, consentPages } from './harness/consentPages.ts';
import { askHost } from './harness/hostCalls.ts';
import { journey } from './harness/journey.ts';
import { requestCards, whenStill } from './harness/requestCards.ts';
import { until } from './harness/until.ts';

const app = journey({ world: 'everyday', signedIn: true, size: { width: 1280, height: 800 } });

const { press } = requestCards(app);
const pages = consentPages(app);
const button = (name: string | RegExp) => app.page.getByRole('button', { name, exact: true });
const question = () => app.page.getByRole('alertdialog');
const answer = (name: string) => question().getByRole('button', { name, exact: true }).click();

async function teamBot(name: string) {
  const bots = await askHost(app.page, 'listOrvoBotTeamAgents');
  return bots.find((bot) => bot.name === name)!;
}

test('sharing a Bot can leave out a file, and simultaneous access changes don’t overwrite each other', async () => {
  const { page } = app;
  await app.chat.botRow('Wren').click();
  const agentId = botIds.wren;
  const diary = {
    fileName: 'diary.txt',
    contentType: 'text/plain',
    bytes: new TextEncoder().encode('Dear diary'),
  };
  await askHost(page, 'uploadOrvoBotAgentFile', { agentId, ...diary });
  await button('Private: who can use Wren').click();
  await page.getByRole('combobox', { name: 'Add people or groups' }).fill('ines');
  await page.getByRole('option', { name: /Ines Duarte/ }).click();
  await button('More actions for diary.txt').click();
  await page.getByRole('menuitem', { name: 'Make private' }).click();
  await button('More actions for diary.txt').waitFor({ state: 'detached' });
  await answer('Share');
  await button('Remove Ines Duarte').waitFor();
  const { files } = await askHost(page, 'listOrvoBotAgentFiles', { agentId });
  expect(files.map(({ name }) => name)).not.toContain('diary.txt');

  const serverId = (await teamBot('Wren')).serverId!;
  const roles = async () => {
    const { entries, creatorUserId } = await askHost(page, 'getOrvoBotAgentAccess', { serverId });
    const names = new Map([
      [rhys.userId, 'Rhys'],
      [creatorUserId, 'Owner'],
    ]);
    return entries
      .map(
        ({ principal, role }) =>
          `${principal.kind === 'user' ? (names.get(principal.userId) ?? 'Ines') : principal.kind}: ${role}`,
      )
      .toSorted();
  };
  const promoteInes = async () => {
    await button('Role of Ines Duarte: Collaborator').click();
    await page.getByRole('menuitemradio', { name: /Manager/ }).click();
    await question().waitFor();
  };
  await promoteInes();
  await askHost(page, 'addOrvoBotAgentManager', { serverId, userId: rhys.userId });
  await answer('Make manager');
  await page.getByText('Someone changed this Bot’s access').first().waitFor();
  await button('Role of Rhys Howell: Manager').waitFor();
  expect(await roles()).toEqual(['Ines: user', 'Owner: manager', 'Rhys: manager']);

  await promoteInes();
  await answer('Make manager');
  await question().waitFor({ state: 'detached' });
  await expect.poll(roles).toEqual(['Ines: manager', 'Owner: manager', 'Rhys: manager']);

  await press(button('Remove Rhys Howell'));
  await question()
    .getByText(/will lose access .* no longer be able to edit/)
    .waitFor();
  await answer('Cancel');
  await page.keyboard.press('Escape');
});

test('uploads, approvals and pauses on the manage screen reach the server', async () => {
  const { page } = app;
  await app.chat.botRow('Atlas').click();
  await button('Details of Atlas').click();
  await button(/^Manage Bot/).click();
  await page.getByRole('tab', { name: /^Knowledge/ }).click();

  const fact = 'The team plans its week on Monday mornings.';
  const proposal = page.getByRole('article').filter({ hasText: fact });
  await press(proposal.getByRole('button', { name: 'Approve' }));
  await page.getByRole('list', { name: 'Learned rules' }).getByText(fact).waitFor();
  await page
    .getByRole('region', { name: 'Files' })
    .locator('input[type="file"]')
    .setInputFiles({ name: 'prices.txt', mimeType: 'text/plain', buffer: Buffer.from('Tea: 3') });
  await button('More actions for prices.txt').waitFor();
  await page.getByRole('switch', { name: 'Quotes about to lapse' }).click();

  const { agentId } = await teamBot('Atlas');
  const { files } = await askHost(page, 'listOrvoBotAgentFiles', { agentId });
  expect(files.map(({ name }) => name)).toContain('prices.txt');
  await expect
    .poll(() => askHost(page, 'listBotReviewItems', { agentId, statuses: ['pending'], limit: 10 }))
    .toHaveLength(2);
  const paused = await until('a paused routine', async () => {
    const listing = await askHost(page, 'listTeamBotAutomations', { agentId });
    return 'automations' in listing ? listing.automations.find(({ isEnabled }) => !isEnabled) : undefined;
  });
  expect(paused.name).toBe('Quotes about to lapse');
  await button('Back to chat').click();
});

test('a team Bot can have a login of its own, and use an account that its manager shares', async () => {
  const { page } = app;
  const { agentId, serverId = '' } = await teamBot('Atlas');
  await button(/^Manage Bot/).click();
  await page.getByRole('tab', { name: 'General' }).click();

  await button('Add a login').click();
  await page.getByRole('textbox', { name: 'Website' }).fill('till.example');
  await page.getByRole('textbox', { name: 'Username' }).fill('atlas');
  await page.getByRole('textbox', { name: 'Password' }).fill('hunter2-hunter2');
  await button('Save').click();
  await button('More actions for till.example').waitFor();
  expect(await askHost(page, 'listTeamBotVaultLogins', { serverId })).toMatchObject([{ username: 'atlas' }]);
  const own = await askHost(page, 'listOrvoBotVaultCredentials');
  expect(own.some(({ username }) => username === 'atlas')).toBe(false);

  // Ines has shared her account, but its sign-in has expired.
  const share = async () => {
    await button('More actions for Calendar').click();
    await page.getByRole('menuitem', { name: 'Share my account' }).click();
    await question().getByText('Share your Calendar account with Atlas?').waitFor();
  };
  await share();
  await answer('Share my account');
  await pages.answerConnector('deny');
  await page.getByText('You didn’t allow access to Calendar').waitFor();
  await share();
  await answer('Share my account');
  await pages.answerConnector('approve');
  await page.getByText('Uses your account for everyone').waitFor();
  const { plugins } = await askHost(page, 'getOrvoBotAgentPlugins', { agentId });
  expect(plugins.find(({ name }) => name === 'calendar')?.credential).toMatchObject({
    source: 'delegated',
    delegated: { delegatorIsViewer: true, state: 'active' },
  });

  // With two accounts there, the user chooses which one to share.
  const { servers } = await askHost(page, 'getMcpState');
  const calendar = servers.find(({ name }) => name === 'Calendar')!;
  const begun = await askHost(page, 'authenticateMcpServer', { serverId: calendar.id, accountKey: 'shop' });
  await fetch(`${begun.status === 'started' && begun.authorizationUrl}&approve=1`);
  await askHost(page, 'removeOrvoBotAgentDelegatedCredential', { agentId, pluginId: calendar.pluginId! });
  await page.getByText('Uses your account for everyone').waitFor({ state: 'detached' });
  await share();
  await question().getByRole('radio', { name: 'shop' }).click();
  await answer('Share my account');
  await page.getByText('Uses your account for everyone').waitFor();
  const loans = await app.cloud.control.calls({ call: 'AttachOrvoBotAgentDelegatedCredential' });
  expect(loans.at(-1)?.body).toMatchObject({ agentId, accountKey: 'shop' });

  // Another manager adds a login, which shows when the screen is opened again.
  const theirs = { title: 'Wholesaler', username: 'ines', password: 'hunter3-hunter3', notes: '' };
  await askHost(page, 'putTeamBotVaultLogin', {
    serverId,
    id: '',
    sites: ['https://shop.example'],
    ...theirs,
  });
  await button('Back to chat').click();
  await button(/^Manage Bot/).click();
  await page.getByRole('tab', { name: 'General' }).click();
  await button('More actions for Wholesaler').waitFor();
});

test('a team Bot gets the values that a plugin needs, and the skills that are uploaded for it', async () => {
  const { page } = app;
  const { agentId } = await teamBot('Atlas');
  const dialog = page.getByRole('dialog').last();
  const press = (name: string | RegExp) => dialog.getByRole('button', { name }).click();
  await button('Back to chat').click();
  await button('Set up Atlas').click();

  await press(/^Plugins/);
  await press(/^Show \d+ more/);
  await whenStill(dialog.getByRole('button', { name: 'Add Weather station' })).click();
  await press('Add to Atlas');
  await dialog.getByText('This field is required.').first().waitFor();
  await dialog.getByRole('textbox', { name: 'Station' }).fill('Roof');
  await dialog.getByLabel('Key').fill('k-1');
  await press('Add to Atlas');
  await button('Remove Weather station').waitFor();
  const { plugins } = await askHost(page, 'getOrvoBotAgentPlugins', { agentId });
  const added = plugins.find(({ name }) => name === 'weather-station');
  expect(added?.variableNames).toEqual(expect.arrayContaining(['station', 'apiKey']));
  await page.keyboard.press('Escape');

  await press(/^Skills/);
  await dialog
    .locator('input[type="file"]')
    .setInputFiles({ name: 'Close the shop.md', mimeType: 'text/markdown', buffer: Buffer.from('Lock up.') });
  await dialog.getByText('3 skills').waitFor();
  await page.keyboard.press('Escape');
  await page.keyboard.press('Escape');
  await button(/^Manage Bot/).click();
});

test('saving a skill doesn’t overwrite what another manager has changed meanwhile', async () => {
  const { page } = app;
  const { agentId } = await teamBot('Atlas');
  await page.getByRole('tab', { name: /^Knowledge/ }).click();
  await button(/^Quote a job/).click();
  await button('Edit').click();
  await page.getByRole('textbox', { name: 'Instructions' }).fill('Mine');
  await askHost(page, 'updateOrvoBotAgentSkill', { agentId, name: 'quote-a-job', content: 'Theirs' });
  await button('Save').click();
  await page.getByText('Someone changed this skill in the meantime').waitFor();
  const skills = await askHost(page, 'getOrvoBotAgentTemplateSkills', { agentId });
  expect(skills.find(({ name }) => name === 'quote-a-job')?.body).toBe('Theirs');
  await button('Cancel').click();
  await page.keyboard.press('Escape');
  await button('Back to chat').click();
});

test('a team Bot shows that it waits for an admin before it can be added to Microsoft Teams', async () => {
  const { page } = app;
  const dialog = page.getByRole('dialog');
  const press = (name: string) => dialog.getByRole('button', { name, exact: true }).click();
  // Under a driver, each page believes that it has the focus all the time.
  const comeBack = () =>
    page.evaluate(() => {
      document.hasFocus = () => false;
      dispatchEvent(new Event('blur'));
      document.hasFocus = () => true;
      dispatchEvent(new Event('focus'));
    });
  await button(/^Microsoft Teams/).click();
  await press('Enable');
  await pages.answer('/teams/enable', 'all');
  await dialog.getByText('Your browser opens').waitFor();
  await comeBack();
  await press('Add to Teams');

  await press('Another account');
  await press('I’m not');
  await pages.answer('/teams/consent', 'needs-admin');
  await dialog.getByText('Only admins can allow this').waitFor();
  expect(await accessibilityFaults(page)).toEqual([]);
  await page.keyboard.press('Escape');

  await button(/^Microsoft Teams.*Not connected/).click();
  await press('Add to Teams');
  await dialog.getByRole('button', { name: /^Coast Path/ }).click();
  await dialog.getByText('Requested on').waitFor();
  await page.keyboard.press('Escape');
  await button(/^Microsoft Teams.*Waiting for your admin/).waitFor();
  const { agentId } = await teamBot('Atlas');
  const state = await askHost(page, 'getOrvoBotTeamsInstallState', { agentId, consentNonce: null });
  await answerAt(state.teamsAdminCenterUrl ?? '', 'approve');
  await button(/^Microsoft Teams.*Ready to add/).waitFor();
});

test('a manager can be added in the details, and an access change is refused if another came first', async () => {
  const { page } = app;
  const { agentId } = await teamBot('Atlas');
  await button('Add a manager').click();
  await page.getByText('Ines Duarte').last().click();
  await answer('Make manager');
  await button('More actions for Ines Duarte').waitFor();

  const ines = await openTestApp(app.cloud, { email: 'ines@harbour.example' });
  await button('Share Atlas').click();
  await press(button('Remove Ines Duarte'));
  await question().waitFor();
  const rhysToo = { agentId, userId: rhys.userId };
  await ines.client('OrvoBotService', AgentsMethods).addOrvoBotAgentManager(rhysToo);
  await answer('Remove');
  await page.getByText('Someone changed this Bot’s access').first().waitFor();
  await page.keyboard.press('Escape');
  await button('More actions for Rhys Howell').waitFor();
  await button('More actions for Ines Duarte').waitFor();
  expect(await button(/^More actions for Ada/).count(), 'the owner is no manager to remove').toBe(0);
});

test('a list that changes just before a press doesn’t give the wrong person access', async () => {
  const { page } = app;
  const { agentId } = await teamBot('Atlas');
  const ines = await openTestApp(app.cloud, { email: 'ines@harbour.example' });
  const pressWhereItIs = async () => {
    await page.mouse.down();
    await page.mouse.up();
  };
  const rhysIn = page.getByLabel('Remove Rhys Howell', { exact: true });
  await button('Share Atlas').click();
  await rhysIn.waitFor();
  await button(/^Harbour Studio/).click();
  await page.getByRole('button', { name: /^Harbour Studio/, pressed: true }).hover();
  await ines
    .client('OrvoBotService', AgentAccessMethods)
    .removeOrvoBotAgentAccessPrincipal({ agentId, principal: { id: String(rhys.userId) } });
  await rhysIn.waitFor({ state: 'detached' });
  await pressWhereItIs();

  await page.getByRole('combobox', { name: 'Add people or groups' }).click();
  await page.getByRole('option', { name: /Rhys Howell/ }).hover();
  await ines.client('OrvoBotService', AgentsMethods).addOrvoBotAgentManager({ agentId, userId: rhys.userId });
  await rhysIn.waitFor({ state: 'attached' });
  await pressWhereItIs();
  await rhysIn.waitFor();
  const listed = await page.getByRole('list', { name: 'People with access' }).innerText();
  expect(listed).not.toMatch(/Harbour Group|Tomas Lind/);
  await page.keyboard.press('Escape');
});

test('before a Bot is published, the user sees what the team gets with it', async () => {
  await button('Unpublish').click();
  await answer('Unpublish');
  await button('Publish to team').click();
  await question().getByText('till.example').waitFor();
  await answer('Cancel');
  await button('Publish to team').click();
  await answer('Share');
  await button('Unpublish').waitFor();
});

test('a Bot that a teammate shares can be found, added and removed again', async () => {
  const { page, chat } = app;
  const findLedger = async () => {
    await chat.search('browse team');
    await page.keyboard.press('Enter');
    await page.getByRole('searchbox', { name: 'Search Bots and people' }).fill('howell');
    await page
      .getByRole('dialog')
      .getByRole('button', { name: /^Ledger/ })
      .click();
  };
  await findLedger();
  await button('Add').dblclick();
  await button('Added').waitFor();
  await page.keyboard.press('Escape');
  await chat.botRow('Ledger').waitFor();
  await findLedger();
  await button('Added').click();
  await button('Add').waitFor();
  await page.keyboard.press('Escape');
  await chat.botRow('Ledger').waitFor({ state: 'detached' });
});

test('a manager of a teammate’s Bot can connect an account for their own conversation with it', async () => {
  const { page } = app;
  const agentId = botIds.ledger;
  const { serverId = '' } = await teamBot('Atlas');
  const { creatorUserId } = await askHost(page, 'getOrvoBotAgentAccess', { serverId });
  const owner = await openTestApp(app.cloud, { email: rhys.email });
  await owner
    .client('OrvoBotService', AgentsMethods)
    .addOrvoBotAgentManager({ agentId, userId: creatorUserId ?? 0 });
  await page.getByRole('button', { name: 'Hidden Bots' }).click();
  await app.chat.botRow('Ledger').click();
  await button(/^Manage Bot/).click();
  await page.getByRole('tab', { name: 'General' }).click();
  await button('Connect Harbour ledger').click();
  await answer('Continue');
  await pages.answerConnector('approve');
  await expect
    .poll(async () => (await askHost(page, 'getOrvoBotAgentMcpServers', { agentId })).servers)
    .toMatchObject([{ name: 'Harbour ledger', status: 'connected' }]);
  await button('Back to chat').click();
  await app.chat.botRow('Atlas').click();
});

test('each step of a setup leaves a chip that says what was carried over', async () => {
  const { page } = app;
  await app.chat.send('setup');
  for (const [step, action, result] of [
    ['Memories', /^Carry over/, /\d carried over/],
    ['Plugins', /^Carry over/, /Calendar/],
    ['Skills', /^Carry over/, /Weekly review/],
    ['Files', /^Carry over/, /Price list\.pdf/],
    ['Secrets', /^Skip/, /Skipped/],
    ['Routines', /^Carry over/, /Friday digest/],
  ] as const) {
    await press(page.getByRole('group', { name: step, exact: true }).getByRole('button', { name: action }));
    await button(new RegExp(`^${step} `))
      .filter({ hasText: result })
      .waitFor();
  }
  await page.getByRole('log').getByText('Set up for the team').waitFor();
});

test('deleting a Bot warns that others lose it too, and a failed deletion keeps it', async () => {
  await app.cloud.control.setFault({ call: 'DeleteOrvoBotAgent', does: backendRefusal('permission_denied') });
  await app.chat.botRow('Atlas').click({ button: 'right' });
  await app.page.getByRole('menuitem', { name: 'Delete' }).click();
  await question().getByText('Everyone it is shared with loses it too').waitFor();
  await answer('Delete');
  await question().getByText('Couldn’t delete Atlas').waitFor();
  await answer('OK');
  await app.chat.botRow('Atlas').click();
  await app.page.getByRole('log').getByText('Set up for the team').waitFor();
});

test('a template published by one account can create a Bot in another', async () => {
  const { page, chat } = app;
  await chat.botRow('Juniper').click();
  await chat.send('template');
  await button('Review').waitFor();
  await page.keyboard.type('Next');
  await expect.poll(chat.draft).toBe('Next');
  await press(button('Review'));
  await page.getByRole('dialog').getByLabel('Name').fill('Day Tripper');
  await page.keyboard.press('Escape');
  await press(button('Review'));
  await button('Save template').click();
  await press('Publish');
  await page.getByRole('log').getByRole('button', { name: 'Copy link' }).click();
  await chat.field.click();
  const link = await until('the copied link', async () => {
    await page.keyboard.press('Control+a');
    await page.keyboard.press('Control+v');
    return /https:\S+/.exec(await chat.draft())?.[0];
  });

  await chat.chooseInAccountMenu('Add account');
  await app.allowNextLogin('bob@example.test');
  await chat.account('Bob').waitFor();
  await chat.botRow('Wren').click();
  await chat.send(link);
  await page
    .getByRole('article', { name: 'Wren' })
    .getByRole('link', { name: /bot-template/ })
    .click();
  await page.getByRole('dialog').getByText('by Ada Lovelace').waitFor();
  await press(button('Add Bot'));
  await chat.said('Day Tripper', 'set up and ready').waitFor();
});
