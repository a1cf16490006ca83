import { expect, test } from 'vitest';
import { accountKeyPrefixes } from '../src/contracts/host/persistedSlices.ts';
import { backendRefusal } from '../src/local-cloud/serving/faults.ts';
import { openTestApp } from '../src/local-cloud/testing/testApp.ts';
import { botIds, seededId } from '../src/local-cloud/world/setup/startingIds.ts';
import { journey } from './harness/journey.ts';
import { until } from './harness/until.ts';
import { askHost } from './harness/hostCalls.ts';

const app = journey({ world: 'everyday', signedIn: true });
const rowIds = () =>
  app.page
    .locator('nav [data-agent-id]')
    .evaluateAll((rows) => rows.map((row) => row.getAttribute('data-agent-id')));

const mention = () => app.chat.field.locator('.tamb-kit-chip[data-type="mention"]');
const pinnedThread = () =>
  app.page.getByRole('navigation').getByRole('button', { name: 'Open task Plan for the autumn' });
const isOpenRowInSight = () =>
  app.page.locator('nav [data-agent-id][aria-current]').evaluate(async (row) => {
    // The list scrolls by itself once it has been laid out.
    for (let frame = 0; frame < 2; frame++) await new Promise(requestAnimationFrame);
    const list = row.closest('.tamb-agents-sidebar__list')!;
    return row.getBoundingClientRect().bottom <= list.getBoundingClientRect().bottom;
  });
const untilSaved = (slice: string, text: string) =>
  until(`${slice} is saved`, async () => {
    const status = await askHost(app.page, 'getMivrenAuthStatus');
    const [prefix] = accountKeyPrefixes((status.kind === 'logged-in' && status.authId) || '');
    const saved = await askHost(app.page, 'readClientPersistence', { key: `${prefix}${slice}` });
    return saved?.includes(text) || undefined;
  });

test('an offline restart shows the Bots in order, the pinned thread, the open chat and all drafts', async () => {
  await app.chat.botRow('Juniper').first().click();
  await app.page.getByRole('heading', { name: 'Juniper' }).waitFor();
  // The backend's Bots are listed first; the box brings the others, and the pins.
  await expect.poll(async () => (await rowIds()).slice(0, 3)).toEqual([botIds.coast, botIds.box, botIds.pip]);
  const before = await rowIds();
  // Text typed before the editor has loaded opens no menu.
  await app.page.getByRole('main').locator('[contenteditable="true"]').waitFor();
  await app.page.keyboard.type('Ask @Ot');
  await app.page.getByRole('option', { name: 'Otis' }).press('Enter');
  await app.chat.botRow('Pip').click();
  await app.page.getByRole('main', { name: 'Pip' }).waitFor();
  await app.page.keyboard.type('Last words');
  await app.chat.botRow('Juniper').first().click();
  await mention().waitFor();
  await untilSaved('roster', botIds.pip);
  await untilSaved('pinned-threads', seededId('autumn-plan'));
  // The pinned thread, which comes late, now pushes Juniper's row below the fold.
  await app.resize({ width: 1200, height: 460 });
  await app.quit();
  await app.cloud.control.setReachable({ isReachable: false });
  await app.start();
  await app.page.getByRole('heading', { name: 'Juniper' }).waitFor();
  await expect.poll(rowIds).toEqual(before);
  await pinnedThread().waitFor();
  await mention().waitFor();
  await expect.poll(isOpenRowInSight).toBe(true);
  const scrollAway = async () => {
    // The notice that the list is out of date can come under the pointer just then.
    await app.chat.botRow('Juniper').first().hover();
    await app.page.mouse.wheel(0, -500);
    return isOpenRowInSight();
  };
  await expect.poll(scrollAway, { interval: 500 }).toBe(false);
  await app.resize({ width: 1280, height: 450 });
  expect(await isOpenRowInSight()).toBe(false);
  await app.resize({ width: 1280, height: 800 });

  await app.chat.botRow('Pip').click();
  await expect.poll(app.chat.draft).toBe('Last words');
  await app.chat.botRow('Juniper').first().click();

  // The backend returns first. Its Bots need no box.
  for (const call of ['/v1/events', 'listAgents'])
    await app.cloud.control.setFault({ call, does: backendRefusal('unavailable') });
  const reads = (await app.cloud.control.calls({ call: 'ListOrvoBotAgents' })).length;
  await app.cloud.control.setReachable({ isReachable: true });
  await app.cloud.control.waitForCalls({ call: 'ListOrvoBotAgents', count: reads + 1 });
  await app.chat.send('Back again');
  await app.chat.said('Juniper', 'scripted stand-in').waitFor();
  expect(new Set(await rowIds())).toEqual(new Set(before));

  await app.cloud.control.clearFaults();
  await app.chat.botRow('Otis').first().click();
  await app.page.getByRole('heading', { name: 'Otis' }).waitFor();
  await app.chat.send('And you?');
  await app.chat.said('Otis', 'scripted stand-in').waitFor();
});

test('a prompt lands in its thread, whose row doesn’t move under the pointer, and a routine can be paused', async () => {
  const { page, chat, cloud } = app;
  await pinnedThread().click();
  await page.getByRole('button', { name: 'Details of Wren' }).click();
  const tray = page.getByRole('list', { name: 'Threads', exact: true });
  const plan = tray.getByRole('listitem').filter({ hasText: 'Plan for the autumn' });
  const topRow = tray.getByRole('listitem').first();
  // The pane may still be growing above the tray.
  await page.getByRole('button', { name: 'Open Wren’s computer' }).waitFor();
  await plan.hover();

  await chat.send('Add the winter market');
  await chat.said('Wren', 'scripted stand-in').waitFor();
  const whose = { email: 'ada.lovelace@example.test', agentId: botIds.wren };
  const inThread = { content: 'Add the winter market', taskId: seededId('autumn-plan') };
  expect(await cloud.control.entries(whose)).toContainEqual(expect.objectContaining(inThread));
  // Once its age is gone, the row knows that it is the newest.
  await plan.getByText('1d ago').waitFor({ state: 'detached' });
  await plan.getByText('Working').waitFor({ state: 'detached' });
  expect(await topRow.textContent()).toContain('Quotes for paper');
  await page.mouse.move(0, 0);
  await topRow.getByText('Plan for the autumn').waitFor();

  await page.getByRole('tab', { name: 'Routines' }).click();
  await page.getByRole('switch', { name: 'Morning brief', checked: true }).click();
  const [paused] = await cloud.control.waitForCalls({ call: 'SetOrvoBotAgentAutomationEnabled', count: 1 });
  expect(paused?.body).toMatchObject({ agentId: botIds.wren, automationId: seededId('morning-brief') });
  // The switch moves at once; the details follow the server's answer.
  await page.getByRole('button', { name: /^Morning brief/ }).dblclick();
  await page.getByRole('group', { name: 'Next run' }).getByText('Paused').waitFor();

  // A prompt for the user to complete opens in the main chat, even if the thread was opened from the board.
  await page.getByRole('button', { name: /^Tasks/ }).click();
  await pinnedThread().click();
  await page.getByRole('button', { name: 'More actions for Morning brief' }).click();
  await page.getByRole('menuitem', { name: 'Edit' }).click();
  await page.getByRole('textbox', { name: 'Message Wren', exact: true }).waitFor();
  await expect.poll(chat.draft).toBe('Edit your routine: Morning brief');
  await chat.field.and(page.locator(':focus')).waitFor();
  await page.keyboard.type(' at nine');
  await expect.poll(chat.draft).toBe('Edit your routine: Morning brief at nine');
  await chat.field.fill('');
});

test('with a thread beside the main chat, typing goes to the thread unless the main chat was pressed', async () => {
  const { page, chat } = app;
  await app.resize({ width: 1700, height: 900 });
  await chat.search('language');
  await chat.found(/General Language/).click();
  const name = 'Open Threads Beside the Main Chat';
  await page.getByRole('switch', { name, checked: false }).click();
  await page.getByRole('switch', { name, checked: true }).waitFor();
  await page.keyboard.press('Escape');
  // The main chat's code is preloaded, then loaded. If both fail, the thread must still open.
  await page.route(/MainChatBeside.*\.js$/, (route) => route.abort(), { times: 2 });
  await pinnedThread().click();
  const [mainField, threadField] = ['Message Wren', 'Message Wren in this thread'].map((name) =>
    page.getByRole('textbox', { name, exact: true }),
  );
  await mainField!.waitFor();
  await threadField!.and(page.locator('[contenteditable]')).waitFor();
  // When both appear at once, the first words are for the thread.
  await chat.botRow('Wren').first().click();
  await threadField!.waitFor({ state: 'detached' });
  await pinnedThread().click();
  await threadField!.and(page.locator(':focus')).waitFor();
  await page.evaluate(() => document.activeElement instanceof HTMLElement && document.activeElement.blur());
  await page.keyboard.type('Aside');
  const written = async () => [await mainField!.textContent(), await threadField!.textContent()];
  await expect.poll(written).toEqual(['', 'Aside']);
  // Once the main chat has the focus, typing goes there.
  await page.getByRole('log').first().focus();
  await page.keyboard.type('Main');
  await expect.poll(written).toEqual(['Main', 'Aside']);

  // Selected text is quoted in its own chat, even if it is right above the composer.
  await page.getByRole('log').last().locator('article p').last().click({ clickCount: 3 });
  await page.getByRole('button', { name: 'Add to chat' }).click();
  await expect.poll(async () => (await written())[1]).toMatch(/^Aside.+/);
  expect((await written())[0]).toBe('Main');

  // In a narrow window, the header's buttons leave enough room for the thread's title.
  await app.resize({ width: 500, height: 700 });
  const isWhole = ({ scrollWidth, clientWidth }: Element) => innerWidth === 500 && scrollWidth <= clientWidth;
  const title = page.getByRole('heading', { name: 'Plan for the autumn' });
  await expect.poll(() => title.evaluate(isWhole)).toBe(true);
});

test('if the Bot selected in the palette is deleted elsewhere, Enter opens no other chat', async () => {
  const { page, chat } = app;
  const elsewhere = await openTestApp(app.cloud);
  await chat.search('');
  await chat.found(/^Pip/).hover();
  await chat.palette.getByRole('option', { name: /^Pip/, selected: true }).waitFor();
  await elsewhere.command('deleteAgents', { ids: [botIds.pip] });
  await chat.found(/^Pip/).waitFor({ state: 'detached' });
  await page.keyboard.press('Enter');
  await page.keyboard.type('wren');
  await expect.poll(() => chat.palette.getByRole('combobox').inputValue()).toBe('wren');
});
