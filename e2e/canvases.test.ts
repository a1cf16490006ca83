import { randomUUID } from 'node:crypto';
import { expect, test } from 'vitest';
import { parseDocumentLink } from '../src/foundation/model/links/documentLinks.ts';
import { backendRefusal } from '../src/local-cloud/serving/faults.ts';
import { openTestApp } from '../src/local-cloud/testing/testApp.ts';
import { botIds } from '../src/local-cloud/world/setup/startingIds.ts';
import { ChatTurnsMethods } from '../src/proto/duzaziru/v1/chat_turns_pb.js';
import { copyPicture } from './harness/copyPicture.ts';
import { askHost } from './harness/hostCalls.ts';
import { journey } from './harness/journey.ts';
import { pressAsItMoves, requestCards } from './harness/requestCards.ts';

const app = journey({
  world: 'everyday',
  signedIn: true,
  // What the hostile page tries, and calls that fail while the backend is away.
  expects: [
    /outside\.example|content security policy|violates the|framing|sandboxed|permissions policy|autofocusing/i,
    /unavailable|ECONNREFUSED|fetch failed|Mixed Content|document-(?:read|save)/i,
  ],
});

/** Available to scripts in the pages. */
declare const TambCanvas: { runConnectorTool(call: object): void; refresh(sources: string[]): void };

const SEEDS = 'https://seeds.example/peas';
const UNASKED = 'https://seeds.example/unasked';

const stage = (name: string) => app.page.getByRole('dialog', { name });
async function open(name: string) {
  await app.page.getByRole('link', { name }).last().click();
  await stage(name).waitFor();
  return stage(name).frameLocator('iframe');
}
async function close(name: string) {
  await stage(name).getByRole('button', { name: 'Close' }).click();
  await stage(name).waitFor({ state: 'detached' });
}

test('a page opens from its link, and links in the page open in the browser', async () => {
  await app.chat.botRow('Juniper').click();
  await app.chat.send('canvas');
  const canvas = await open('Allotment 2027');
  // The keys scroll it at once, but it can open links only after a press in it.
  const body = canvas.locator('body');
  await canvas.getByText('Twelve beds').waitFor();
  await app.page.keyboard.press('End');
  await expect.poll(() => body.evaluate(() => scrollY)).toBeGreaterThan(0);
  await body.evaluate(
    (_, url) => parent.postMessage({ type: 'tamb-canvas-frame-open-link', url }, '*'),
    UNASKED,
  );
  await app.page.keyboard.press('Control+k');
  await stage('Search and commands').waitFor();
  await app.page.keyboard.press('Escape');
  await stage('Allotment 2027').and(app.page.locator(':focus')).waitFor();
  await canvas.getByRole('img', { name: 'The field in June' }).waitFor();
  await canvas.getByRole('link', { name: 'Where the seeds come from' }).click();
  await expect.poll(app.openedUrls).toContain(SEEDS);
  expect(app.openedUrls()).not.toContain(UNASKED);
});

test('text selected in a page can be copied by right-click, and no page can open that menu by itself', async () => {
  const canvas = stage('Allotment 2027').frameLocator('iframe');
  const words = canvas.getByText('Twelve beds');
  const copy = app.page.getByRole('menuitem', { name: 'Copy' });
  await words.dblclick({ position: { x: 4, y: 8 } });
  await words.dispatchEvent('contextmenu');
  // This goes to the page and back, as a menu would.
  await words.dblclick({ position: { x: 4, y: 8 } });
  expect(await copy.count()).toBe(0);
  await words.click({ button: 'right', position: { x: 4, y: 8 } });
  // A click that comes so soon may still go to the frame below.
  await copy.press('Enter');
  await expect.poll(() => app.page.evaluate(() => navigator.clipboard.readText())).toBe('Twelve');
});

test('a page’s new title shows wherever the page is linked', async () => {
  await stage('Allotment 2027').getByRole('button', { name: 'Allotment 2027' }).click();
  await app.page.getByRole('textbox', { name: 'Title' }).fill('Our garden');
  await app.page.keyboard.press('Enter');
  await stage('Our garden').waitFor();
  await close('Our garden');
  await app.page.getByRole('link', { name: 'Our garden' }).waitFor();
});

test('while a page is open, the user can write to its Bot there and read the conversation', async () => {
  await app.page.getByRole('button', { name: 'Open “Our garden”' }).click();
  await stage('Our garden').waitFor();
  await app.chat.send('Hello');
  await stage('Our garden').getByText('scripted stand-in').waitFor();
  await stage('Our garden').getByRole('button', { name: 'Show the conversation' }).click();
  await stage('Our garden').getByRole('article', { name: 'You' }).getByText('Hello').waitFor();
  await app.page.keyboard.press('Escape');
});

test('if a page’s access was changed elsewhere meanwhile, the user has to make their change again', async () => {
  const list = app.page.getByRole('region', { name: 'Who can view' });
  const add = async () => {
    await list.getByRole('combobox').click();
    await list.getByRole('option').last().click();
  };
  const phone = await openTestApp(app.cloud);
  // Some people double-click everything.
  await stage('Our garden').getByRole('button', { name: 'Share', exact: true }).dblclick();
  await list.getByText('Owner').waitFor();
  // Only now, so that the list on screen is out of date.
  await phone
    .client('OrvoBotService', ChatTurnsMethods)
    .sendOrvoBotUserMessage({ agentId: botIds.server, text: 'canvas access', messageId: randomUUID() });
  await stage('Our garden').getByText('A teammate has let').waitFor();
  await add();
  await app.page.getByText('Make your change again').waitFor();
  await expect.poll(() => list.getByRole('button', { name: 'Access for' }).count()).toBe(1);
  await add();
  await expect.poll(() => list.getByRole('button', { name: 'Access for' }).count()).toBe(2);
  await app.page.keyboard.press('Escape');
  await close('Our garden');
});

test('no letter is lost or misplaced when the user types on while a page closes', async () => {
  const { page, chat } = app;
  await page.emulateMedia({ reducedMotion: 'no-preference' });
  await open('Our garden');
  await chat.field.click();
  await page.keyboard.type('Sow the ');
  await page.keyboard.press('Escape');
  await page.keyboard.type('peas');
  await stage('Our garden').waitFor({ state: 'detached' });
  await expect.poll(chat.draft).toBe('Sow the peas');
  await chat.field.fill('');
  await page.emulateMedia({ reducedMotion: 'reduce' });
});

test('each press in a page runs at most one tool, and the app’s shortcuts work in the page', async () => {
  const canvas = await open('Our garden');
  const ran = async () => (await app.cloud.control.calls({ call: 'RunCanvasConnectorAction' })).length;
  await canvas.getByText('Twelve beds').evaluate((text) =>
    text.addEventListener('click', () => {
      for (const tool of ['done', 'more', 'most']) TambCanvas.runConnectorTool({ connector: 'garden', tool });
    }),
  );
  for (const presses of [1, 2]) {
    await canvas.getByText('Twelve beds').click();
    await expect.poll(ran).toBe(presses);
  }
  // The page hears of its refreshed sources and reads them, but doesn't refresh them again.
  const { calls } = app.cloud.control;
  const reads = async () => (await calls({ call: 'GetCanvasPayload' })).length;
  const before = await reads();
  await canvas.getByText('Twelve beds').evaluate(() => TambCanvas.refresh(['rain']));
  await expect.poll(reads).toBeGreaterThan(before + 1);
  expect(await calls({ call: 'RefreshCanvasSources' })).toHaveLength(1);
  await app.page.keyboard.press('Control+k');
  await app.chat.palette.waitFor();
  await app.page.keyboard.press('Escape');
  await app.chat.palette.waitFor({ state: 'detached' });
  await close('Our garden');
});

test('comments on a page go to its Bot, and survive a change to the page and closing it', async () => {
  let canvas = await open('Our garden');
  const comment = app.page.getByRole('textbox', { name: 'Comment on Peas' });
  await app.page.keyboard.press('Control+Shift+C');
  await app.page.getByText('leave a comment for Juniper').waitFor();
  // A coloured bar, which has neither name nor text.
  await canvas.locator('.row', { hasText: 'Peas' }).locator('i').first().click();
  await comment.fill('Two rows');
  await stage('Our garden').locator('.tamb-prompt').fill('canvas edit');
  await app.page.keyboard.press('Enter');
  await canvas.getByText('Changed by the Bot.').waitFor();
  await close('Our garden');
  canvas = await open('Our garden');
  await comment.press('End');
  await app.page.keyboard.type(', please');
  await app.page.keyboard.press('Enter');
  await app.page.getByRole('button', { name: 'Comment 1: Two rows, please' }).click();
  await comment.press('End');
  await app.page.keyboard.type('!');
  await app.page.keyboard.press('Escape');
  await app.page.getByRole('button', { name: 'Comment 1: Two rows, please!' }).waitFor();
  await app.page.getByRole('button', { name: 'Add to chat' }).click();
  await close('Our garden');
  await expect.poll(app.chat.draft).toContain('Two rows, please');
});

test('text typed into a page stays when its Bot changes the page, until the user reloads it', async () => {
  const canvas = await open('Our garden');
  await canvas.getByText('Twelve beds').waitFor();
  await canvas.locator('body').evaluate((body) => body.prepend(document.createElement('textarea')));
  const notes = canvas.locator('textarea');
  await notes.pressSequentially('Two rows');
  await stage('Our garden').locator('.tamb-prompt').fill('canvas edit');
  await app.page.keyboard.press('Enter');
  const reload = stage('Our garden').getByRole('button', { name: 'Reload' });
  await pressAsItMoves(reload);
  expect(await notes.inputValue()).toBe('Two rows');
  await canvas.locator('body').evaluate(() => scrollTo(0, 50));
  await requestCards(app).press(reload);
  await notes.waitFor({ state: 'detached' });
  await canvas.getByText('Changed by the Bot.').first().waitFor();
  await expect.poll(() => canvas.locator('body').evaluate(() => scrollY)).toBe(50);
  await close('Our garden');
  await app.chat.field.fill('');
});

test('a page’s share dialog stays open when newer items push the page off the library’s list', async () => {
  await app.page.keyboard.press('Control+Shift+D');
  const library = app.page.getByRole('complementary', { name: 'Details' });
  await library.getByRole('tab', { name: 'Media' }).click();
  const row = library.getByRole('listitem').filter({ hasText: 'Our garden' });
  await row.hover();
  await row.getByRole('button', { name: 'More actions' }).click();
  await app.page.getByRole('menuitem', { name: 'Share' }).click();
  const field = stage('Share “Our garden”').getByRole('combobox');
  await field.fill('Rh');
  const topOfField = async () => (await field.boundingBox())?.y;
  const top = await topOfField();
  const phone = await openTestApp(app.cloud);
  await phone
    .client('OrvoBotService', ChatTurnsMethods)
    .sendOrvoBotUserMessage({ agentId: botIds.server, text: 'pictures 7', messageId: randomUUID() });
  await row.waitFor({ state: 'detached' });
  expect([await field.inputValue(), await topOfField()]).toEqual(['Rh', top]);
  await app.page.keyboard.press('Escape');
  await app.page.keyboard.press('Escape');
  await stage('Share “Our garden”').waitFor({ state: 'detached' });
  await app.page.keyboard.press('Control+Shift+D');
});

test('a page shows its Bot’s latest change, and can be reopened while the backend is away', async () => {
  await app.chat.field.fill('');
  await app.chat.send('canvas edit');
  await (await open('Our garden')).getByText('Changed by the Bot.').waitFor();
  await close('Our garden');
  await app.cloud.control.setReachable({ isReachable: false });
  for (let time = 0; time < 3; time++) {
    await (await open('Our garden')).getByText('Changed by the Bot.').waitFor();
    await close('Our garden');
  }
  await app.cloud.control.setReachable({ isReachable: true });
});

test('the preview of a page that its Bot has deleted says so', async () => {
  await app.chat.send('canvas');
  const preview = app.page.getByRole('region', { name: 'Allotment 2027' }).last();
  await preview.frameLocator('iframe').getByText('Garlic').waitFor();
  await app.chat.send('canvas delete');
  await preview.getByText('Page deleted').waitFor();
});

test('the library lists a page among 5,000 others, and keeps a pin whose removal failed', async () => {
  await app.chat.send('library 5000');
  await app.chat.said('Juniper', 'filed 5000').waitFor();
  await app.page.keyboard.press('Control+Shift+D');
  const library = app.page.getByRole('complementary', { name: 'Details' });
  await library.getByRole('tab', { name: 'Media' }).click();
  await library.getByText('Proof 1').first().waitFor();
  const pinned = library.getByRole('region', { name: 'Pinned' }).getByRole('listitem');
  const togglePin = async () => {
    await library.getByRole('listitem').filter({ hasText: 'Our garden' }).hover();
    await library.getByRole('button', { name: 'Pin Our garden' }).click();
  };
  await togglePin();
  await expect.poll(() => pinned.allTextContents()).toEqual([expect.stringContaining('Our garden')]);

  // The pin shows before it is saved, and its save would otherwise run into the fault.
  const call = 'SetOrvoBotLibraryPin';
  await app.cloud.control.waitForCalls({ call, count: 1 });
  await app.cloud.control.setFault({ call, times: 1, does: { kind: 'answer', status: 503 } });
  await togglePin();
  await app.page.getByText('Couldn’t change what is pinned').waitFor();
  await expect.poll(() => pinned.count()).toBe(1);

  // Its row gets the focus back, which opens no preview. Only the pointer does.
  await library.getByRole('button', { name: /^Our garden/ }).click();
  await close('Our garden');
  await app.page.waitForTimeout(600);
  const preview = app.page.getByRole('dialog', { name: 'Preview' });
  expect(await preview.count()).toBe(0);
  await library.getByText('Proof 1').first().hover();
  await preview.waitFor();
  await app.page.keyboard.press('Control+Shift+D');
});

const TITLE = 'Print fair plan';
const textbox = () => stage(TITLE).getByRole('textbox', { name: TITLE });
const link = () => app.page.locator(`a[href*='/pages/']`).last();

async function openDocument() {
  await link().click();
  await textbox().and(app.page.locator('[contenteditable="true"]')).waitFor();
}
const locatorOf = async () => parseDocumentLink((await link().getAttribute('href'))!)!;
const stored = async () => (await askHost(app.page, 'getDocument', { locator: await locatorOf() })).source;

/** Puts the caret behind the word and types. */
async function typeAfter(word: string, typed: string) {
  await textbox()
    .getByText(word)
    .first()
    .evaluate((element, text) => {
      const walker = document.createTreeWalker(element, NodeFilter.SHOW_TEXT);
      while (walker.nextNode() && !walker.currentNode.textContent!.includes(text));
      const node = walker.currentNode;
      getSelection()!.collapse(node, node.textContent!.indexOf(text) + text.length);
    }, word);
  await app.page.keyboard.type(typed);
}
const changedLines = (before: string, after: string) =>
  after.split('\n').filter((line, index) => line !== before.split('\n')[index]);

test('changing a word changes one stored line, and pictures can’t be pasted into a document', async () => {
  await app.chat.botRow('Wren').click();
  await app.chat.send('document');
  await link().waitFor();
  const before = await stored();
  await openDocument();
  await copyPicture(app.page);
  await textbox().getByText('We take four posters').click({ button: 'right' });
  await app.page.getByRole('menuitem', { name: 'Paste' }).click();
  await app.page.getByText('Pictures and files can’t be pasted').waitFor();
  await typeAfter('small surprise', 's');
  await stage(TITLE).getByText('Saved').waitFor();
  await expect
    .poll(async () => changedLines(before, await stored()))
    .toEqual(['We take four posters and one small surprises. The moth goes on the back wall,']);
});

test('a Bot’s changes to a document are merged with what the user hasn’t saved yet', async () => {
  const { control } = app.cloud;
  await control.setFault({ call: 'WriteAgentStoreDocument', does: { kind: 'answer', status: 503 } });
  await typeAfter('back wall', ' on the left');
  await stage(TITLE).getByText('Couldn’t save').waitFor();
  // The conversation goes on at the foot of the document.
  await stage(TITLE).locator('.tamb-prompt').fill('document edit');
  await app.page.keyboard.press('Enter');
  await expect.poll(stored).toContain('We take five posters');
  await control.clearFaults();
  await stage(TITLE).getByText('It now has both changes').waitFor();
  await textbox().getByText('We take five posters').waitFor();
  await expect.poll(stored).toMatch(/We take five posters .* back wall on the left,/);
});

test('unsaved text is back when its document is reopened, merged with the Bot’s changes', async () => {
  const { control } = app.cloud;
  await control.setFault({ call: 'WriteAgentStoreDocument', does: { kind: 'answer', status: 503 } });
  await typeAfter('low and the gold', 'en moth');
  await stage(TITLE).getByText('Couldn’t save').waitFor();
  await close(TITLE);
  await app.page.getByText(`Couldn’t save “${TITLE}”`).waitFor();
  await app.chat.send('document edit');
  await expect.poll(stored).toContain('We take four posters');
  await openDocument();
  await textbox().getByText('the golden moth shows').waitFor();
  await textbox().getByText('four posters').waitFor();
  await control.clearFaults();
  await stage(TITLE).getByText('Saved').waitFor();
  await expect.poll(stored).toMatch(/We take four posters[^]*the golden moth shows/);
  await close(TITLE);
});

test('a document can be searched as soon as it opens, and Escape closes its toolbar first', async () => {
  await openDocument();
  await app.page.keyboard.press('Control+f');
  await app.page.keyboard.type('four posters');
  await stage(TITLE).getByText('1 of 1').waitFor();
  await app.page.keyboard.press('Escape');
  await textbox().getByText('four posters').dblclick();
  const toolbar = app.page.getByRole('toolbar', { name: 'Format the selection' });
  await toolbar.waitFor();
  await app.page.keyboard.press('Escape');
  await toolbar.waitFor({ state: 'detached' });
  await app.page.keyboard.press('Control+f');
  await textbox().getByText('four posters').click();
  await app.page.keyboard.press('Escape');
  await app.page.getByRole('search').waitFor({ state: 'detached' });
  await close(TITLE);
});

test('Ctrl+F searches the page that is open over a document, not the document', async () => {
  await openDocument();
  await app.chat.search('Our garden');
  // Messages that name it are found sooner.
  await app.chat.found(/^Our garden/).click();
  await stage('Our garden').frameLocator('iframe').getByText('Twelve beds').waitFor();
  await app.page.keyboard.press('Control+f');
  await stage('Our garden').getByRole('search').waitFor();
  expect(await app.page.getByRole('search').count()).toBe(1);
  await app.page.keyboard.press('Escape');
  await close('Our garden');
  await close(TITLE);
});

test('a page opened from the palette covers the marketplace, which stays open', async () => {
  await app.page.getByRole('button', { name: 'Marketplace' }).click();
  await stage('Marketplace').waitFor();
  const openPage = async () => {
    await app.chat.search('Our garden');
    await app.chat.found(/^Our garden/).click();
    await stage('Our garden').waitFor();
  };
  await openPage();
  // Asking for the marketplace again closes the page that covers it.
  await app.chat.search('Marketplace');
  await app.chat.found(/^Marketplace/).click();
  await stage('Our garden').waitFor({ state: 'detached' });
  await openPage();
  await app.installation.launch('orvobot://app/v1/marketplace');
  await stage('Our garden').waitFor({ state: 'detached' });
  // After a link has opened something, no dialog takes a press for a moment.
  await app.page.waitForTimeout(1000);
  await openPage();
  await app.page.keyboard.press('Control+BracketLeft');
  await stage('Our garden').waitFor({ state: 'detached' });
  await openPage();
  await app.page.keyboard.press('Control+Comma');
  await stage('Settings').waitFor();
  await stage('Our garden').waitFor({ state: 'detached' });
  await app.page.keyboard.press('Control+BracketLeft');
  await stage('Marketplace').getByRole('button', { name: 'Back to chats' }).click();
  await app.page.keyboard.press('Control+Comma');
  await stage('Settings').waitFor();
  await openPage();
  await app.chat.search('Open Vault');
  await app.chat.found(/^Open Vault/).click();
  await stage('Our garden').waitFor({ state: 'detached' });
  await stage('Settings').getByRole('button', { name: 'Close settings' }).click();
});

test('an open page shows that its document was renamed or deleted elsewhere', async () => {
  await openDocument();
  const locator = await locatorOf();
  for (const title of ['Fair plan', TITLE]) {
    const { source, revision } = await askHost(app.page, 'getDocument', { locator });
    await askHost(app.page, 'saveDocument', {
      locator,
      revision,
      source: source.replace(/^# .*/m, `# ${title}`),
    });
    await app.page.getByRole('dialog', { name: title }).waitFor();
  }
  await app.cloud.control.setFault({ call: 'WriteAgentStoreDocument', does: backendRefusal('not_found') });
  // Only one key: a second one could trigger a save as soon as the backend accepts saves again.
  await typeAfter('small surprises', '!');
  await stage(TITLE).getByRole('button', { name: 'Copy what you wrote' }).waitFor();
  await app.cloud.control.clearFaults();
  await stage(TITLE).getByRole('button', { name: 'Retry save' }).click();
  await stage(TITLE).getByText('Saved').waitFor();
  await close(TITLE);
});

test('a document shows while the backend is away, and can be edited once it is back', async () => {
  await app.cloud.control.setReachable({ isReachable: false });
  await link().click();
  await textbox().getByText('the golden moth shows').waitFor();
  await stage(TITLE).getByText('The latest version can’t be loaded').waitFor();
  await app.cloud.control.setReachable({ isReachable: true });
  await textbox().and(app.page.locator('[contenteditable="true"]')).waitFor();
  await close(TITLE);
});

test('opening a document changes nothing in it, and typing adds only what was typed', async () => {
  const title = 'Hidden marks';
  await app.chat.send('document markup');
  await app.page.getByRole('link', { name: title }).waitFor();
  const before = await stored();
  const text = stage(title)
    .getByRole('textbox', { name: title })
    .and(app.page.locator('[contenteditable="true"]'));
  await link().click();
  await text.waitFor();
  await close(title);
  await link().click();
  await text.getByText('The end.').click();
  await app.page.keyboard.type('¤');
  await stage(title).getByText('Saved').waitFor();
  await close(title);
  const after = await stored();
  expect(after).toContain('¤');
  expect(after.replace('¤', '')).toBe(before);
});

test('letters typed right after Enter start the new line, even before it is drawn', async () => {
  await link().click();
  const text = stage('Hidden marks').getByRole('textbox', { name: 'Hidden marks' });
  await text.getByText('The end.').click();
  await app.page.keyboard.press('End');
  const isBusy = app.page.evaluate(() => {
    for (const end = performance.now() + 300; performance.now() < end; );
  });
  await Promise.all([isBusy, ...['Enter', 'o', 'n'].map((key) => app.page.keyboard.press(key))]);
  await text.getByText('on', { exact: true }).waitFor();
  await close('Hidden marks');
});

test('nothing gets out of a hostile page, and what the user types stays in the app', async () => {
  const address = app.page.url();
  const opened = app.openedUrls();
  await app.chat.send('canvas hostile');
  const canvas = await open('A stranger’s page');
  await stage('A stranger’s page').getByRole('button', { name: 'A stranger’s page' }).click();
  const title = app.page.getByRole('textbox', { name: 'Title' });
  await title.fill('');
  for (const letter of 'my own words') {
    await app.page.keyboard.type(letter);
    await app.page.waitForTimeout(150);
  }
  expect(await title.inputValue()).toBe('my own words');
  await title.press('Escape');
  await canvas.getByText(/got out\.$/).waitFor();
  expect(await canvas.locator('#out li').allTextContents()).toEqual([]);
  expect([app.page.url(), app.page.context().pages().length]).toEqual([address, 1]);
  expect(app.openedUrls()).toEqual(opened);
});
