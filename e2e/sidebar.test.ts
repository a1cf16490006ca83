import type { Locator, Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { openTestApp } from '../src/local-cloud/testing/testApp.ts';
import { botIds } from '../src/local-cloud/world/setup/startingIds.ts';
import { journey } from './harness/journey.ts';

const app = journey({ world: {}, signedIn: true, size: { width: 1280, height: 800 } });
const namesIn = (list: string) =>
  app.page.getByRole('list', { name: list, exact: true }).locator('bdi').allTextContents();
const item = (name: string) => app.page.getByRole('menuitem', { name });
const question = () => app.page.getByRole('alertdialog');

async function rename(name: string, to: string) {
  // The click moves the focus on into the chat.
  await app.chat.botRow(name).click();
  await app.page.keyboard.press('F2');
  await app.page.getByRole('textbox', { name: 'Bot name' }).fill(to);
  await app.page.keyboard.press('Enter');
}

/** By keyboard. Each menu takes the focus a frame after it shows, and keys that come before then do nothing. */
async function openSections(name: string) {
  const menuInUse = app.page.locator('[role="menu"]:focus-within');
  await app.chat.botRow(name).press('Shift+F10');
  await menuInUse.waitFor();
  await item('Move to section').press('ArrowRight');
  await menuInUse.and(app.page.getByRole('menu').nth(1)).waitFor();
}

/** What a screen reader finds outside of all dialogs. */
async function readBehindDialogs(page: Page): Promise<unknown[]> {
  const devtools = await page.context().newCDPSession(page);
  const { nodes } = await devtools.send('Accessibility.getFullAXTree');
  await devtools.detach();
  const byId = new Map(nodes.map((node) => [node.nodeId, node]));
  const isInDialog = (node: (typeof nodes)[number] | undefined): boolean =>
    node !== undefined &&
    (String(node.role?.value).endsWith('dialog') || isInDialog(byId.get(node.parentId ?? '')));
  return nodes
    .filter((node) => !node.ignored && node.parentId && node.name?.value && !isInDialog(node))
    .map((node) => node.name?.value);
}

async function drag(from: Locator, to: Locator) {
  const [start, end] = [(await from.boundingBox())!, (await to.boundingBox())!];
  await app.page.mouse.move(start.x + 60, start.y + 20);
  await app.page.mouse.down();
  await app.page.mouse.move(start.x + 70, start.y + 30, { steps: 2 });
  await app.page.locator('.tamb-sidebar-ghost').waitFor();
  await app.page.mouse.move(end.x + 60, end.y + 10, { steps: 4 });
  await app.page.locator('nav [data-over]').waitFor();
  await app.page.mouse.up();
  await app.page.locator('.tamb-sidebar-ghost').waitFor({ state: 'detached' });
}

test('a Bot can be created and renamed; a refused name is undone, with the reason', async () => {
  await app.chat.field.waitFor();
  // A failed creation doesn't block the next one.
  await app.cloud.control.setFault({ call: 'createAgent', does: { kind: 'answer', status: 500 } });
  await app.page.getByRole('button', { name: 'New Bot' }).click();
  await item('New Bot').click();
  await app.page.getByText('Couldn’t create New Bot').waitFor();
  await app.cloud.control.clearFaults();
  // Many people double-click everything.
  await app.page.getByRole('button', { name: 'New Bot' }).dblclick();
  await item('New Bot').click();
  // The user writes to the Bot while it is being created, and goes on as its chat opens.
  await app.page.getByRole('main', { name: /^New (chat|Bot)$/ }).waitFor();
  await app.chat.field.and(app.page.locator(':focus')).waitFor();
  await app.page.keyboard.type('Water the garden before the sun gets to it', { delay: 5 });
  await app.page.getByRole('main', { name: 'New Bot' }).waitFor();
  await expect.poll(app.chat.draft).toBe('Water the garden before the sun gets to it');
  await app.chat.field.fill('');
  await rename('New Bot', 'Fern');
  await app.page.getByRole('heading', { name: 'Fern' }).first().waitFor();

  await rename('Box Bot', 'x'.repeat(81));
  await question().getByText('A name has at most 80 characters.').waitFor();
  await question().getByRole('button', { name: 'OK' }).click();
  await question().waitFor({ state: 'detached' });
  await app.chat.botRow('Box Bot').waitFor();
});

test('Ctrl and a digit open the Bot that shows the digit, even if another Bot has just moved there', async () => {
  const { page, chat, cloud } = app;
  const names = () => page.locator('nav bdi').allTextContents();
  await chat.botRow('Server Bot').click();
  await page.getByRole('main', { name: 'Server Bot' }).waitFor();
  await page.keyboard.down('Control');
  await chat.botRow('Fern').getByText('Ctrl 1').waitFor();
  const phone = await openTestApp(cloud);
  await phone.command('sendPrompt', { agentId: botIds.box, prompt: 'Hello', clientNonce: 'n' });
  await expect.poll(async () => (await names())[0]).toBe('Box Bot');
  await page.keyboard.press('1');
  await page.keyboard.up('Control');
  await page.getByRole('main', { name: 'Fern' }).waitFor();
});

test('Escape cancels an input method’s word, but not the editing of a Bot’s name', async () => {
  const { page } = app;
  await app.chat.botRow('Box Bot').click();
  await page.getByRole('button', { name: 'Details of Box Bot' }).click();
  await page.getByRole('button', { name: /^Bot settings/ }).click();
  const name = page.getByRole('textbox', { name: 'Name', exact: true });
  await name.press('End');
  const input = await page.context().newCDPSession(page);
  await input.send('Input.imeSetComposition', { text: 'にほ', selectionStart: 2, selectionEnd: 2 });
  await input.send('Input.dispatchKeyEvent', {
    type: 'rawKeyDown',
    key: 'Escape',
    windowsVirtualKeyCode: 229,
  });
  await input.send('Input.imeSetComposition', { text: '', selectionStart: 0, selectionEnd: 0 });
  await input.detach();
  await name.and(page.locator(':focus')).waitFor();
  expect(await name.inputValue()).toBe('Box Bot');
  await page.keyboard.press('Control+Shift+D');
  await name.waitFor({ state: 'detached' });
});

test('Bots can be pinned and ordered by dragging, and put into sections from the menu', async () => {
  await drag(app.chat.botRow('Fern'), app.page.locator('.tamb-pinned-grid__empty'));
  // The slot stands still while its row glides into it.
  await drag(app.chat.botRow('Server Bot'), app.page.locator('[data-pin-slot-id]'));
  await expect.poll(() => namesIn('Pinned')).toEqual(['Server Bot', 'Fern']);

  await openSections('Box Bot');
  await item('Move to new section').press('Enter');
  await app.page.getByRole('textbox', { name: 'Section name' }).fill('Garden');
  await app.page.keyboard.press('Enter');
  await expect.poll(() => namesIn('Garden')).toEqual(['Box Bot']);
  await drag(app.chat.botRow('Fern'), app.chat.botRow('Box Bot'));
  await expect.poll(async () => (await namesIn('Garden')).toSorted()).toEqual(['Box Bot', 'Fern']);
  expect(await namesIn('Pinned')).toEqual(['Server Bot']);
});

test('if a section can’t be saved, the name being typed is never sent to the open Bot', async () => {
  const { chat, page } = app;
  const { control } = app.cloud;
  await chat.botRow('Server Bot').click();
  await chat.field.waitFor();
  const call = 'UpdateOrvoBotUserRuntimeSettings';
  const { length: count } = await control.calls({ call });
  await control.setFault({ call, does: { kind: 'answer', status: 503 } });
  await openSections('Fern');
  await item('Create section').press('Enter');
  await page.keyboard.type('Tr');
  await control.waitForCalls({ call, count: count + 1 });
  await page.keyboard.type('ips', { delay: 300 });
  await page.keyboard.press('Enter');
  await page.getByText('Couldn’t save your sections').waitFor();
  // The notice stays for a few seconds only.
  await control.clearFaults();
  await page.getByRole('button', { name: 'Retry' }).click();
  await expect.poll(() => namesIn('Trips')).toEqual(['Fern']);
  expect((await chat.field.innerText()).trim()).toBe('');
  expect(await page.getByRole('log').getByText('ips').count()).toBe(0);
});

test('a row keeps the focus when its menu moves it to another section', async () => {
  const { page } = app;
  const focused = () => page.locator('nav :focus bdi').allTextContents();
  await openSections('Server Bot');
  await page.getByRole('menu').getByText('Garden').click();
  await expect.poll(() => namesIn('Garden')).toContain('Server Bot');
  await expect.poll(focused).toEqual(['Server Bot']);
});

test('a folded section stays folded after a restart with its Bot open, and removing it asks first', async () => {
  const { chat } = app;
  const header = () => app.page.getByRole('button', { name: 'Garden' });
  // Of the two presses, the first only closes the menu.
  await chat.botRow('Fern').click({ button: 'right' });
  await item('Move to section').waitFor();
  await chat.botRow('Box Bot').dblclick({ force: true });
  await header().click();
  await chat.botRow('Box Bot').waitFor({ state: 'detached' });
  await app.quit();
  await app.start();
  await app.page.getByRole('main', { name: 'Box Bot' }).waitFor();
  await expect.poll(() => header().getAttribute('aria-expanded')).toBe('false');

  const askToRemove = async () => {
    await header().press('Shift+F10');
    await item('Remove section').click();
    await question().getByText('Its Bots move to Other Bots. No Bots are deleted.').waitFor();
  };
  await askToRemove();
  await app.page.keyboard.press('Escape');
  await question().waitFor({ state: 'detached' });
  await header().waitFor();
  await askToRemove();
  // The question takes the focus a frame after it shows.
  await question().getByRole('button', { name: 'Remove section' }).and(app.page.locator(':focus')).waitFor();
  await app.page.keyboard.press('Enter');
  await question().waitFor({ state: 'detached' });
  await header().waitFor({ state: 'detached' });
  await expect.poll(() => app.page.locator('nav bdi').count()).toBe(3);
});

test('only the selected Bots are deleted, and only after a confirmation', async () => {
  for (const name of ['Fern', 'Server Bot']) await app.chat.botRow(name).click({ modifiers: ['Control'] });
  await app.page.keyboard.press('Delete');
  await question().getByText('Fern and Server Bot will be deleted').waitFor();
  // Read only once the focus has moved: hidden content that still has the focus would stay exposed for good.
  await question().locator(':focus').waitFor();
  await expect.poll(() => readBehindDialogs(app.page)).toEqual([]);
  await question().getByRole('button', { name: 'Cancel' }).click();
  await question().waitFor({ state: 'detached' });
  expect(await app.page.locator('nav bdi').count()).toBe(3);

  await app.page.getByRole('button', { name: 'Delete 2 selected Bots' }).click();
  await question().getByRole('button', { name: 'Delete' }).click();
  await app.cloud.control.waitForCalls({ call: 'DeleteOrvoBotAgent', count: 1 });
  await expect.poll(() => app.page.locator('nav bdi').allTextContents()).toEqual(['Box Bot']);
});

test('a new Bot’s chat opens only after an input method has finished its word', async () => {
  const { page, chat, cloud } = app;
  await cloud.control.setFault({ call: 'createAgent', times: 1, does: { kind: 'hold-reply' } });
  await page.getByRole('button', { name: 'New Bot', exact: true }).click();
  await item('New chat').click();
  await page.keyboard.type('Moss');
  await page.keyboard.press('Enter');
  await page.getByRole('textbox', { name: 'Message Moss' }).and(page.locator(':focus')).waitFor();
  const input = await page.context().newCDPSession(page);
  await input.send('Input.imeSetComposition', { text: 'にほ', selectionStart: 2, selectionEnd: 2 });
  await cloud.control.clearFaults();
  await chat.botRow('Moss').waitFor();
  await input.send('Input.insertText', { text: '日本' });
  await input.detach();
  await page.getByRole('main', { name: 'Moss' }).waitFor();
  await expect.poll(chat.draft).toBe('日本');
  await chat.field.fill('');
});
