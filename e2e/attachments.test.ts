import { mkdtempSync, readdirSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import sharp from 'sharp';
import { afterAll, expect, test } from 'vitest';
import { wavOf } from '../src/local-cloud/speech/wavFile.ts';
import { botIds } from '../src/local-cloud/world/setup/startingIds.ts';
import { askHost, callHost } from './harness/hostCalls.ts';
import { journey } from './harness/journey.ts';

const app = journey({ world: {}, signedIn: 'ada@example.test' });
const folder = mkdtempSync(join(tmpdir(), 'attachments-'));
afterAll(() => rmSync(folder, { recursive: true }));

const editor = () => app.page.getByRole('main').locator('[contenteditable="true"]');
const mentionChips = () => editor().locator('.tamb-kit-chip[data-type="mention"]');

async function open(name: string): Promise<void> {
  await app.chat.botRow(name).first().click();
  await app.page.getByRole('main', { name }).waitFor();
}

/** Pastes like the system's clipboard, which a test can't fill with files. */
const paste = (entries: Record<string, string>) =>
  app.page.evaluate((data) => {
    const clipboardData = new DataTransfer();
    for (const [type, value] of Object.entries(data))
      if (type.startsWith('image/')) clipboardData.items.add(new File([value], 'shot.png', { type }));
      else clipboardData.setData(type, value);
    const event = new ClipboardEvent('paste', { clipboardData, bubbles: true, cancelable: true });
    document.activeElement?.dispatchEvent(event);
  }, entries);

// Must run first: in later tests, the editor has already loaded.
test('text typed while the editor loads is kept, and undo in one chat leaves another’s draft alone', async () => {
  const { keyboard } = app.page;
  await open('Server Bot');
  await keyboard.type('Typed at once, for ');
  await editor().waitFor();
  // The box lists its Bots later than the backend does.
  await app.chat.botRow('Box Bot').first().waitFor();
  await keyboard.type('@Box');
  await app.page.getByRole('option', { name: 'Box Bot' }).waitFor();
  await keyboard.press('Enter');
  await keyboard.type(':tada: ');
  await expect.poll(app.chat.draft).toMatch(/^Typed at once, for .*Box Bot 🎉 $/);

  await open('Box Bot');
  await keyboard.press('Control+z');
  await open('Server Bot');
  await mentionChips().waitFor();
});

test('mentions and lines can be pasted, a damaged picture can’t, and typing elsewhere lands in the prompt', async () => {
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

test('Enter accepts an input method’s word, and only the next Enter sends the prompt', async () => {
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

const chips = () => app.page.getByRole('list', { name: 'Attachments' }).getByRole('listitem');
const chipNames = () => chips().evaluateAll((all) => all.map((chip) => chip.ariaLabel));
const sentFiles = async (agentId: string) =>
  (await app.cloud.control.entries({ email: 'ada@example.test', agentId })).filter(
    ({ kind }) => kind === 'user-attachment',
  );
const sentNames = async (agentId: string) => (await sentFiles(agentId)).map((entry) => entry.file_name);

async function pick(files: Record<string, string | Uint8Array>) {
  for (const [name, content] of Object.entries(files)) writeFileSync(join(folder, name), content);
  const chooser = app.page.waitForEvent('filechooser');
  await app.page.getByRole('button', { name: 'Add files' }).click();
  await (await chooser).setFiles(Object.keys(files).map((name) => join(folder, name)));
}

const handOver = (by: 'drop' | 'paste', name: string) =>
  app.chat.field.evaluate(
    (field, [kind, fileName]) => {
      const data = new DataTransfer();
      data.items.add(new File([`came by ${kind}`], fileName));
      const init = { bubbles: true, cancelable: true, dataTransfer: data, clipboardData: data };
      field.dispatchEvent(kind === 'drop' ? new DragEvent(kind, init) : new ClipboardEvent(kind, init));
    },
    [by, name] as const,
  );

test('a picked avatar is turned upright and scaled down, and no hidden page stays behind', async () => {
  const plain = sharp({ create: { width: 1800, height: 1200, channels: 3, background: 'teal' } });
  const photo = await plain.withMetadata({ orientation: 6 }).jpeg().toBuffer();
  const pickPicture = async (name: string, content: Uint8Array) => {
    writeFileSync(join(folder, name), content);
    const chooser = app.page.waitForEvent('filechooser');
    const picked = callHost(app.page, 'pickAvatarFile');
    await (await chooser).setFiles(join(folder, name));
    return picked;
  };
  const picked = await pickPicture('face.jpg', photo);
  const dataUrl = picked.ok ? picked.value!.dataUrl : '';
  const prepared = sharp(Buffer.from(dataUrl.replace('data:image/png;base64,', ''), 'base64'));
  expect(await prepared.metadata()).toMatchObject({ width: 683, height: 1024 });
  expect(await pickPicture('cut.jpg', photo.subarray(0, 700))).toMatchObject({ ok: false });
  // Sent in one piece, it would break the connection to the browser.
  const large = Buffer.concat([photo, Buffer.alloc(80_000_000)]);
  expect(await pickPicture('large.jpg', large)).toMatchObject({ ok: true });

  const browser = await app.page.context().browser()!.newBrowserCDPSession();
  const hidden = async () =>
    (await browser.send('Target.getTargets', { filter: [{}] })).targetInfos.filter(
      ({ url }) => url === 'about:blank',
    );
  await expect.poll(hidden).toEqual([]);
});

test('files can be picked, dropped and pasted; an empty one is reported, and the rest are sent', async () => {
  await app.chat.botRow('Box Bot').click();
  await app.chat.field.fill('Look');
  const photo = await sharp({ create: { width: 80, height: 40, channels: 3, background: 'teal' } })
    .jpeg()
    .toBuffer();
  await pick({ 'photo.jpg': photo, 'nothing.txt': '' });
  await app.page.getByRole('alert').getByText('“nothing.txt” is empty.').waitFor();
  await chips().locator('img').waitFor();
  await handOver('drop', 'box-song.mp3');
  await expect.poll(chipNames).toHaveLength(2);
  await handOver('paste', 'pasted.txt');
  await pick({ 'a.txt': 'a', 'b.txt': 'b' });
  // Some people click everything two or three times.
  await app.page.getByRole('button', { name: 'Remove a.txt' }).click({ clickCount: 3 });
  const names = ['photo.jpg', 'box-song.mp3', 'pasted.txt', 'b.txt'];
  await expect.poll(chipNames).toEqual(names);

  await app.chat.field.press('Enter');
  await expect.poll(() => sentNames(botIds.box)).toEqual(names);
  const [, song, pasted] = (await sentFiles(botIds.box)).map((entry) => String(entry.file_path));
  expect(await askHost(app.page, 'readAttachmentText', { path: pasted! })).toMatchObject({
    text: 'came by paste',
  });
  expect(await askHost(app.page, 'readAttachmentBytes', { path: song! })).toMatchObject({ size: 12 });
  await app.chat.botRow('Server Bot').click();
  await app.chat.search('pasted');
  await app.chat.found(/^pasted\.txt/).click();
  await app.page.getByRole('dialog').getByText('came by paste').waitFor();
  await app.page.keyboard.press('Escape');

  // Enter pressed before a file has loaded sends that file too.
  await app.chat.field.fill('At once');
  await pick({ 'quick.jpg': photo });
  await app.chat.field.press('Enter');
  await expect.poll(() => sentNames(botIds.box)).toEqual([...names, 'quick.jpg']);
  await expect.poll(() => readdirSync(join(app.dataFolder, 'staged-attachments'))).toEqual([]);
});

test('a message that waits for its file isn’t sent once the user has changed the recipient', async () => {
  const { keyboard } = app.page;
  const to = app.page.getByRole('combobox', { name: 'To:' });
  /** As if the file were large, or on a slow disk. */
  const slowDown = () => {
    const { promise, resolve } = Promise.withResolvers<void>();
    Blob.prototype.arrayBuffer = async function () {
      await promise;
      return new Response(this).arrayBuffer();
    };
    addEventListener('file-has-come', () => resolve(), { once: true });
  };
  await keyboard.press('Control+n');
  await app.chat.field.fill('For your eyes only');
  await app.page.getByRole('button', { name: 'Send', exact: true }).click();
  // Without a recipient, Send moves the focus to the recipient's field.
  await to.and(app.page.locator(':focus')).waitFor();
  await to.pressSequentially('Box');
  await app.page.getByRole('option', { name: 'Box Bot' }).first().waitFor();
  await keyboard.press('Tab');
  await app.chat.field.click();
  await app.page.evaluate(slowDown);
  await handOver('paste', 'slow.txt');
  await app.chat.field.press('Enter');
  await to.press('Backspace');
  // A name typed in full is chosen without another key.
  await to.pressSequentially('Server Bot');
  await app.chat.field.click();
  await app.page.evaluate(() => dispatchEvent(new Event('file-has-come')));
  await expect.poll(chipNames).toEqual(['slow.txt']);
  expect(await app.chat.draft()).toBe('For your eyes only');

  await app.chat.field.press('Enter');
  await expect.poll(() => sentNames(botIds.server)).toEqual(['slow.txt']);
  expect(await sentNames(botIds.box)).not.toContain('slow.txt');
});

test('an upload shows its progress, and cancelling it puts the message back into the composer', async () => {
  await app.chat.botRow('Server Bot').click();
  await app.cloud.control.setFault({ call: '/parts/4', does: { kind: 'hold-reply' } });
  await pick({ 'parts-report.pdf': new Uint8Array(4 * 64 * 1024).fill(7) });
  await chips().waitFor();
  await app.chat.send('The report');
  await app.page.getByText('Uploading 75%').waitFor();
  await app.page.getByRole('button', { name: 'Cancel upload' }).click();

  await expect.poll(chipNames).toEqual(['parts-report.pdf']);
  await expect.poll(app.chat.draft).toBe('The report');
  await app.cloud.control.waitForCalls({ call: 'AbortOrvoBotAttachmentUpload', count: 1 });
  expect(await sentNames(botIds.server)).not.toContain('parts-report.pdf');
});

test('a message whose upload was cut off by a restart is sent afterwards, once', async () => {
  await app.chat.field.press('Enter');
  await app.page.getByText('Uploading 75%').waitFor();
  await app.quit();
  await app.cloud.control.clearFaults();
  rmSync(join(folder, 'parts-report.pdf'));
  await app.start();
  await expect.poll(() => sentNames(botIds.server)).toEqual(['slow.txt', 'parts-report.pdf']);
});

test('a long recording can be played from any point, and a video that can’t be shown can be downloaded', async () => {
  await app.chat.botRow('Server Bot').click();
  await pick({
    'sea.wav': wavOf({ samples: new Int16Array(2_000_000), sampleRate: 8000 }),
    'unknown.mov': new Uint8Array(99),
  });
  await expect.poll(chipNames).toHaveLength(2);
  await app.chat.send('From the pier');
  await expect.poll(() => sentNames(botIds.server)).toContain('unknown.mov');
  // Until the conversation comes back with the files, this computer's own copies are shown.
  await app.chat.said('Server Bot', 'From the pier').waitFor();
  const place = app.page.getByRole('slider', { name: 'Seek' });
  await expect.poll(() => place.getAttribute('max')).toBe('250');
  await place.fill('200');
  const isHeard = () =>
    app.page
      .locator('audio')
      .evaluateAll((all: HTMLAudioElement[]) =>
        all.map((audio) => audio.readyState >= audio.HAVE_CURRENT_DATA && audio.currentTime),
      );
  await expect.poll(isHeard).toEqual([200]);
  await app.page.getByRole('button', { name: /^Download unknown\.mov/ }).waitFor();
});

test('photos of any orientation are previewed upright, and sent ones can be browsed by keyboard', async () => {
  await app.chat.botRow('Box Bot').click();
  const corner =
    '<svg width="80" height="40"><path d="M0 0h80v40H0"/><path d="M0 0h40v20H0" fill="red"/></svg>';
  /** For each EXIF orientation, how the stored picture is turned, and whether it is mirrored. */
  const stored = [
    [0, false],
    [0, true],
    [180, false],
    [180, true],
    [270, true],
    [270, false],
    [90, true],
    [90, false],
  ] as const;
  const photos: Record<string, Uint8Array> = {};
  for (const [index, [degrees, isMirrored]] of stored.entries()) {
    const turned = await sharp(Buffer.from(corner)).flop(isMirrored).rotate(degrees).toBuffer();
    photos[`turn-${index + 1}.jpg`] = await sharp(turned)
      .withMetadata({ orientation: index + 1 })
      .jpeg()
      .toBuffer();
  }
  await pick(photos);
  const areUpright = () =>
    chips()
      .locator('img')
      .evaluateAll((images: HTMLImageElement[]) =>
        images.map((image) => {
          const context = new OffscreenCanvas(80, 40).getContext('2d')!;
          context.drawImage(image, 0, 0);
          return image.naturalWidth === 80 && context.getImageData(10, 10, 1, 1).data[0]! > 200;
        }),
      );
  await expect.poll(areUpright).toEqual(stored.map(() => true));

  await app.chat.send('Which way up');
  await expect.poll(() => sentNames(botIds.box)).toContain('turn-8.jpg');
  await app.chat.said('Box Bot', 'Which way up').waitFor();
  const tile = app.page.getByRole('button', { name: 'Open turn-1.jpg' });
  await tile.press('Enter');
  await app.page.getByText('1 of 8').waitFor();
  await app.page.keyboard.press('ArrowLeft');
  await app.page.getByRole('dialog').getByRole('img', { name: 'turn-8.jpg' }).waitFor();
  await app.page.keyboard.press('Escape');
  await tile.and(app.page.locator(':focus')).waitFor();
});

test('marks on a picture wait in their Bot’s composer while another chat is open, and go with its next prompt', async () => {
  const { page } = app;
  const chip = page.getByText('Image · 1 mark');
  await page.getByRole('button', { name: 'Open turn-1.jpg' }).press('Enter');
  await page.getByRole('button', { name: 'Mark up image' }).click();
  await page.locator('.tamb-image-markup[data-armed]').click();
  await page.keyboard.type('A red');
  // All that a page hears when another window comes up: the field is still its active element.
  await page.getByRole('textbox', { name: 'Comment 1' }).dispatchEvent('focusout');
  await page.keyboard.type(' hat');
  await chip.waitFor();
  await page.getByRole('dialog').getByRole('button', { name: 'Close' }).click();
  await open('Server Bot');
  await chip.waitFor({ state: 'detached' });
  await open('Box Bot');
  await chip.waitFor();
  await app.chat.field.press('Enter');
  await chip.waitFor({ state: 'detached' });
  await expect.poll(() => sentNames(botIds.box)).toContain('marked-image.png');
  const sent = await app.cloud.control.entries({ email: 'ada@example.test', agentId: botIds.box });
  expect(JSON.stringify(sent)).toContain('1. A red hat');
});

/** Has the Bot send a file, and opens it. */
async function opened(prompt: string, name: string) {
  await app.chat.send(`file ${prompt}`);
  await app.page.locator('.tamb-file-chip', { hasText: name }).last().dblclick();
  return app.page.getByRole('dialog', { name });
}

test('a long PDF opens over the chat, can be searched, and text can be copied across its pages', async () => {
  const { page } = app;
  await app.chat.botRow('Server Bot').click();
  const manual = await opened('pdf', 'Boiler manual.pdf');
  await manual.locator('canvas').first().waitFor();
  await page.keyboard.press('Control+f');
  await page.keyboard.type('page 212');
  await manual.getByText('Page 212 of 300').waitFor();
  await page.keyboard.press('Escape');

  const lineOn = (number: number) =>
    manual
      .getByRole('region', { name: `Page ${number}`, exact: true })
      .locator('span')
      .first();
  await lineOn(212).click();
  const line = (await lineOn(212).boundingBox())!;
  await page.mouse.move(line.x + 1, line.y + 5);
  await page.mouse.down();
  await page.mouse.move(line.x + line.width + 200, line.y + 5, { steps: 3 });
  await page.mouse.up();
  expect(await page.evaluate(() => String(getSelection()))).toBe('Boiler manual, page 212');
  await manual.getByRole('region', { name: 'Page 230', exact: true }).scrollIntoViewIfNeeded();
  await lineOn(230).click({ modifiers: ['Shift'] });
  await page.keyboard.press('Control+c');
  const copied = () => page.evaluate(() => navigator.clipboard.readText());
  await expect.poll(copied).toMatch(/page 212\b.*page 221\b.*page 229\b/s);

  await manual.getByRole('link', { name: 'The maker' }).first().click();
  await expect.poll(app.openedUrls).toContain('https://example.com/radiators');
  await manual.getByRole('link', { name: 'To the last page' }).first().click();
  await manual.getByText('Page 300 of 300').waitFor();
  await page.keyboard.press('Escape');
  await manual.waitFor({ state: 'detached' });
  // The file reopens where the user stopped reading, and typing goes on after it is closed.
  await app.chat.field.click();
  await page.keyboard.type('Tea and');
  await page.locator('.tamb-file-chip', { hasText: 'Boiler manual.pdf' }).last().click();
  await manual.getByText('Page 300 of 300').waitFor();
  await page.keyboard.press('Escape');
  await manual.waitFor({ state: 'detached' });
  await page.keyboard.type(' milk');
  expect(await app.chat.draft()).toBe('Tea and milk');
  await app.chat.field.fill('');
});

test.each([
  ['docx', 'Minutes, 4 December.docx', 'Draws the map of the stalls'],
  ['markdown', 'harbour.md', '400. Berth 400'],
  ['json', 'tides.json', 'Tenby'],
  ['sheet', 'Paper quotes.xlsx', '100,000 rows'],
  ['broken', 'damaged.xlsx', "Couldn't read this spreadsheet"],
])(
  'a Bot’s files open over the chat, each read by a worker of its own: %s',
  async (prompt, name, content) => {
    const file = await opened(prompt, name);
    await file.getByText(content).first().waitFor();
    await app.page.keyboard.press('Escape');
    await file.waitFor({ state: 'detached' });
  },
);

test('copying from a cell’s right-click menu copies that cell, not the one selected before', async () => {
  const file = await opened('sheet', 'Paper quotes.xlsx');
  const cells = file.getByRole('gridcell');
  await cells.nth(0).click();
  await cells.nth(2).click({ button: 'right' });
  await app.page.getByRole('menuitem', { name: 'Copy' }).click();
  const copied = () => app.page.evaluate(() => navigator.clipboard.readText());
  await expect.poll(copied).toBe(await cells.nth(2).textContent());
  await app.page.keyboard.press('Escape');
  await file.waitFor({ state: 'detached' });
});
