import { expect, test } from 'vitest';
import { journey } from './harness/journey.ts';
import { spread, steps, topsOf } from './harness/paintedFrames.ts';
import { readerOf } from './harness/reader.ts';

const app = journey({
  world: { history: 10_000 },
  signedIn: true,
  reducesMotion: false,
  size: { width: 1200, height: 800 },
});
const reader = readerOf(app);
const selectedText = () => app.page.evaluate(() => getSelection()?.toString());
/** The phases of the user's scrolling that the host reports during an action. */
async function gesturesIn(act: () => Promise<unknown>) {
  const heard = await app.page.evaluateHandle(() => {
    const phases: unknown[] = [];
    return { phases, stop: tamb.edge.on('tamb:main:event:scroll-gesture', (event) => phases.push(event)) };
  });
  await act();
  return heard.evaluate(({ phases, stop }) => (stop(), phases));
}

test('a conversation opens at its end, and no row moves afterwards', async () => {
  await reader.open('Server Bot');
  const { movedPx, first } = await reader.open('Box Bot');
  expect(movedPx).toBe(0);
  expect(Math.abs(first.overhangPx)).toBeLessThanOrEqual(1);
});

test('the chat scrolls smoothly along with a slowly growing reply, never goes back, and reaches the end', async () => {
  await reader.ask('long');
  const { scrolledPx, behindPx, backwardsPx } = await reader.readAlong(90);
  expect(scrolledPx).toBeGreaterThan(50);
  expect(behindPx).toBeGreaterThan(5);
  expect(behindPx).toBeLessThanOrEqual(37);
  expect(backwardsPx).toBe(0);
  await reader.untilQuiet();
  expect(await reader.distanceFromEndPx()).toBeLessThanOrEqual(1);
});

test('the end of a fast reply is in view in every painted frame', async () => {
  await reader.ask('stream 15');
  const gestures = await gesturesIn(async () => {
    const { scrolledPx, behindPx } = await reader.readAlong(90);
    expect(scrolledPx).toBeGreaterThan(100);
    expect(behindPx).toBeLessThanOrEqual(1);
  });
  expect(gestures).toEqual([]);
});

test('the user can scroll up while a reply grows, and selected text stays selected and in place', async () => {
  const gestures = await gesturesIn(async () => {
    const { againstPx, othersPx } = await reader.wheelUp();
    expect(againstPx).toBe(0);
    expect(Math.round(othersPx)).toBe(240);
  });
  expect([gestures[0], gestures.at(-1)]).toEqual([{ phase: 'began' }, { phase: 'ended' }]);

  await reader.log().evaluate((log) => {
    const paragraph = [...log.querySelectorAll('article p')].findLast(
      (one) => one.getBoundingClientRect().bottom < 600,
    );
    getSelection()?.selectAllChildren(paragraph!);
  });
  const selected = await selectedText();
  expect(selected).not.toBe('');
  expect(await reader.stay(45)).toBe(0);
  expect(await selectedText()).toBe(selected);

  // Also when its row has long left the view, while twenty pages land above the reader.
  const { landedPages, movedPx } = await reader.loadPages(20);
  expect(landedPages).toBeGreaterThan(10);
  expect(movedPx).toBeLessThanOrEqual(1);
  expect(await selectedText()).toBe(selected);
  await app.page.evaluate(() => getSelection()?.removeAllRanges());
});

test('on a slow processor, only the wheel moves the rows, not growth above them or a resized window', async () => {
  const session = await app.page.context().newCDPSession(app.page);
  await session.send('Emulation.setCPUThrottlingRate', { rate: 4 });
  const painted = await reader.record(() => reader.turnWheel(-100, 6));
  expect(Math.min(...steps(topsOf(painted)))).toBeGreaterThanOrEqual(-1);
  expect(Math.abs(spread(topsOf(painted)) - 600)).toBeLessThanOrEqual(1);
  expect(await reader.growRowsAbove()).toBeLessThanOrEqual(1);
  expect(await reader.dragWindow([1000, 850, 700, 850, 1200])).toBeLessThanOrEqual(1);
  await session.send('Emulation.setCPUThrottlingRate', { rate: 1 });
});

test('a conversation reopens where the user stopped reading, even if its history was unloaded', async () => {
  await reader.open('Server Bot');
  await reader.loadPages(3);
  await reader.turnWheel(-70, 2);
  const left = (await reader.record(async () => {}))[0]!;
  await reader.open('Box Bot');
  await reader.open('Server Bot');
  const topNow = async () => topsOf(await reader.record(async () => {}), left.leadingRowId)[0];
  await expect.poll(topNow).toBeCloseTo(topsOf([left])[0]!, 0);
});

test('a prompt sent from far up scrolls into view, and the arrow keys start from it', async () => {
  await app.chat.send('Back at the end');
  await expect.poll(reader.distanceFromEndPx).toBeLessThanOrEqual(1);
  await reader.untilQuiet();
  await reader.log().locator('article[tabindex="0"]').focus();
  await app.page.keyboard.press('ArrowUp');
  expect(await app.page.locator(':focus').textContent()).toContain('Back at the end');
});

test('dragging the scrollbar leaves no blank strip, and mounts only what the viewport needs', async () => {
  const { scrolledShare, barePx, mountedRows } = await reader.dragScrollbar();
  expect(scrolledShare).toBeGreaterThan(0.7);
  // While the scrollbar is held, rows are placed by estimated heights, which are up to a line off.
  expect(barePx).toBeLessThanOrEqual(22);
  expect(mountedRows).toBeLessThan(70);
});
