import { expect, test } from 'vitest';
import { journey } from './harness/journey.ts';

const app = journey({ world: 'everyday', signedIn: true });

const editor = () => app.page.getByRole('main').locator('[contenteditable="true"]');
const mentionChips = () => editor().locator('.tamb-kit-chip[data-type="mention"]');

async function open(name: string): Promise<void> {
  await app.chat.botRow(name).first().click();
  await app.page.getByRole('main', { name }).waitFor();
}

/** As the system's clipboard would, which a test can't fill with files. */
const paste = (entries: Record<string, string>) =>
  app.page.evaluate((data) => {
    const clipboardData = new DataTransfer();
    for (const [type, value] of Object.entries(data))
      if (type.startsWith('image/')) clipboardData.items.add(new File([value], 'shot.png', { type }));
      else clipboardData.setData(type, value);
    const event = new ClipboardEvent('paste', { clipboardData, bubbles: true, cancelable: true });
    document.activeElement?.dispatchEvent(event);
  }, entries);

test('every word survives the editor’s arrival and a switch of chats, and undo stays in its chat', async () => {
  const { keyboard } = app.page;
  await open('Juniper');
  await keyboard.type('Typed at once, for ');
  await editor().waitFor();
  // The box lists its Bots later than the backend does.
  await app.chat.botRow('Otis').first().waitFor();
  await keyboard.type('@Ot');
  await app.page.getByRole('option', { name: 'Otis' }).waitFor();
  await keyboard.press('Enter');
  await keyboard.type(':tada: ');
  await expect.poll(app.chat.draft).toMatch(/^Typed at once, for .*Otis 🎉 $/);

  await open('Pip');
  await keyboard.press('Control+z');
  await open('Juniper');
  await mentionChips().waitFor();
});

test('a copied chip, two lines and a screenshot are pasted, and typing elsewhere lands in the prompt', async () => {
  const { keyboard } = app.page;
  for (const key of ['Control+a', 'Control+c', 'End', 'Control+v']) await keyboard.press(key);
  await expect.poll(() => mentionChips().count()).toBe(2);

  await app.chat.field.fill('');
  await paste({ 'text/plain': 'one\n\ntwo' });
  await paste({ 'image/png': 'not a picture' });
  await app.page.getByRole('alert').getByText('is damaged').waitFor();
  await app.page.getByRole('alert').getByRole('button').focus();
  await keyboard.type('s and more');
  await expect.poll(app.chat.draft).toBe('one\n\ntwos and more');
});

test('Enter in a composition chooses a word, and only the next one sends', async () => {
  await app.chat.field.fill('');
  const input = await app.page.context().newCDPSession(app.page);
  await input.send('Input.imeSetComposition', { text: 'にほん', selectionStart: 3, selectionEnd: 3 });
  await input.send('Input.dispatchKeyEvent', { type: 'rawKeyDown', key: 'Enter', windowsVirtualKeyCode: 13 });
  await input.send('Input.insertText', { text: '日本' });
  await expect.poll(app.chat.draft).toBe('日本');

  await app.page.keyboard.press('Enter');
  await app.chat.said('You', '日本').waitFor();
  expect(await app.chat.said('You', 'にほん').count()).toBe(0);
  await expect.poll(app.chat.draft).toBe('');
});
