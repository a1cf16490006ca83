import { expect, test } from 'vitest';
import { parseDocumentLink } from '../src/foundation/model/links/documentLinks.ts';
import { backendRefusal } from '../src/local-cloud/serving/faults.ts';
import { askHost } from './harness/hostCalls.ts';
import { journey } from './harness/journey.ts';

const app = journey({
  world: 'everyday',
  signedIn: true,
  expects: [/unavailable|ECONNREFUSED|fetch failed|Mixed Content|document-(?:read|save)/i],
});

const TITLE = 'Print fair plan';
const stage = () => app.page.getByRole('dialog', { name: TITLE });
const textbox = () => stage().getByRole('textbox', { name: TITLE });
const link = () => app.page.locator(`a[href*='/pages/']`).last();

async function open() {
  await link().click();
  await textbox().and(app.page.locator('[contenteditable="true"]')).waitFor();
}
async function close() {
  await stage().getByRole('button', { name: 'Close' }).click();
  await stage().waitFor({ state: 'detached' });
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

test('a changed word changes one line of what is stored', async () => {
  await app.chat.botRow('Wren').click();
  await app.chat.send('document');
  await link().waitFor();
  const before = await stored();
  await open();
  await typeAfter('small surprise', 's');
  await stage().getByText('Saved').waitFor();
  await expect
    .poll(async () => changedLines(before, await stored()))
    .toEqual(['We take four posters and one small surprises. The moth goes on the back wall,']);
});

test('what the Bot writes meanwhile comes in beside what the user has typed', async () => {
  const does = { kind: 'answer', status: 503 } as const;
  await app.cloud.control.setFault({ call: 'WriteAgentStoreDocument', times: 1, does });
  await typeAfter('back wall', ' on the left');
  await stage().getByText('Couldn’t save').waitFor();
  // The conversation goes on at the foot of the document.
  await stage().locator('.tamb-prompt').fill('document edit');
  await app.page.keyboard.press('Enter');
  await stage().getByText('Both changes are in it').waitFor();
  await textbox().getByText('We take five posters').waitFor();
  await expect.poll(stored).toMatch(/We take five posters .* back wall on the left,/);
});

test('what couldn’t be saved is there again after its page was closed, beside what the Bot has written', async () => {
  const { control } = app.cloud;
  await control.setFault({ call: 'WriteAgentStoreDocument', does: { kind: 'answer', status: 503 } });
  await typeAfter('low and the gold', 'en moth');
  await stage().getByText('Couldn’t save').waitFor();
  await close();
  await app.page.getByText(`Couldn’t save “${TITLE}”`).waitFor();
  await app.chat.send('document edit');
  await expect.poll(stored).toContain('We take four posters');
  await open();
  await textbox().getByText('the golden moth shows').waitFor();
  await textbox().getByText('four posters').waitFor();
  await control.clearFaults();
  await stage().getByRole('button', { name: 'Retry save' }).click();
  await stage().getByText('Saved').waitFor();
  await expect.poll(stored).toMatch(/We take four posters[^]*the golden moth shows/);
  await close();
});

test('an open page shows that its document was renamed or deleted elsewhere', async () => {
  await open();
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
  await typeAfter('small surprises', ' more');
  await stage().getByRole('button', { name: 'Copy what you wrote' }).waitFor();
  await app.cloud.control.clearFaults();
  await stage().getByRole('button', { name: 'Retry save' }).click();
  await stage().getByText('Saved').waitFor();
  await close();
});

test('it shows while the backend is away, and can be edited once that is back', async () => {
  await app.cloud.control.setReachable({ isReachable: false });
  await link().click();
  await textbox().getByText('the golden moth shows').waitFor();
  await stage().getByText('The newest one can’t be reached').waitFor();
  await app.cloud.control.setReachable({ isReachable: true });
  await textbox().and(app.page.locator('[contenteditable="true"]')).waitFor();
});
