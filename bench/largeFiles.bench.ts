import { withApp } from '../e2e/harness/withApp.ts';
import { timeWhen } from './browser/timeWhen.ts';
import { checkRatio } from './ratio.ts';

/**
 * Large files in their viewers: from the press to their first content, against a table of three rows; from frame to
 * frame while they scroll, against scrolling to and fro where all is drawn; and what the page holds once they are
 * closed, against before.
 */
const files = {
  pdf: {
    prompt: 'file pdf',
    name: 'Boiler manual.pdf',
    content: '.tamb-pdf-page canvas',
    scroller: '.tamb-pdf',
  },
  sheet: {
    prompt: 'file sheet',
    name: 'Paper quotes.xlsx',
    content: '.tamb-sheet [role="gridcell"]',
    scroller: '.tamb-sheet',
  },
  json: { prompt: 'file json', name: 'tides.json', content: '.tamb-json-tree__row', scroller: '.tamb-json' },
};
const small = { prompt: 'file', name: 'tides.csv', content: '.tamb-sheet [role="gridcell"]' };
/** A tenth of a second against a whole one, and half as much again for a busy machine. */
const OPENING_LIMIT = 15;
const SCROLLING_LIMIT = 2;
const ROUNDS = 3;
const FRAMES = 150;
const STEP_PX = 60;
/** For how long a closed PDF is kept, and a little more. */
const KEPT_MS = 17_000;

await withApp({ size: { width: 1280, height: 840 } }, async ({ page, chat }) => {
  const chipOf = (name: string) => page.locator('.tamb-file-chip', { hasText: name }).last();
  const stage = page.locator('.tamb-card-stage');
  const devtools = await page.context().newCDPSession(page);

  async function open({ name, content }: typeof small): Promise<number> {
    const shown = page.evaluate<number>(timeWhen(`document.querySelector('${content}')`));
    const pressed = chipOf(name).evaluate((chip: HTMLElement) => {
      chip.click();
      return Date.now();
    });
    return (await shown) - (await pressed);
  }
  async function close() {
    await page.keyboard.press('Escape');
    await stage.waitFor({ state: 'detached' });
    await page.waitForTimeout(500);
  }
  async function heldMegabytes(): Promise<number> {
    await devtools.send('HeapProfiler.collectGarbage');
    const { usedSize, backingStorageSize } = await devtools.send('Runtime.getHeapUsage');
    return (usedSize + backingStorageSize) / 2 ** 20;
  }
  /** `reachPx` is how far it scrolls before it turns round. */
  const frameTime = (selector: string, reachPx: number) =>
    page.locator(selector).evaluate(
      async (view, [frames, stepPx, reach]) => {
        const nextFrame = () => new Promise<number>(requestAnimationFrame);
        const startedAt = await nextFrame();
        let endedAt = startedAt;
        for (let frame = 0, direction = 1; frame < frames; frame++, endedAt = await nextFrame()) {
          if (view.scrollTop >= reach) direction = -1;
          if (view.scrollTop === 0) direction = 1;
          view.scrollTop += direction * stepPx;
        }
        return (endedAt - startedAt) / frames;
      },
      [FRAMES, STEP_PX, reachPx] as const,
    );

  await chat.botRow('Wren').click();
  for (const { prompt, name } of [small, ...Object.values(files)]) {
    await chat.send(prompt);
    await chipOf(name).waitFor();
  }
  // Their code is loaded by then.
  await open(small);
  await close();
  const heldBefore = await heldMegabytes();
  const taken = { small: [] as number[], pdf: [] as number[], sheet: [] as number[], json: [] as number[] };
  const frames = { pdf: [] as number[], sheet: [] as number[], json: [] as number[] };
  const calm = structuredClone(frames);
  for (let round = 0; round < ROUNDS; round++) {
    taken.small.push(await open(small));
    await close();
    for (const kind of ['pdf', 'sheet', 'json'] as const) {
      taken[kind].push(await open(files[kind]));
      await page.waitForTimeout(4000);
      calm[kind].push(await frameTime(files[kind].scroller, 2 * STEP_PX));
      frames[kind].push(await frameTime(files[kind].scroller, Infinity));
      await close();
    }
  }
  await page.waitForTimeout(KEPT_MS);
  const heldAfter = await heldMegabytes();

  const { small: smallTimes, ...large } = taken;
  checkRatio('the page after large files, and before', 'MB', [heldAfter], [heldBefore], 1.5);
  for (const kind of ['pdf', 'sheet', 'json'] as const)
    checkRatio(`a frame of a large ${kind} that scrolls`, 'ms', frames[kind], calm[kind], SCROLLING_LIMIT);
  for (const [kind, times] of Object.entries(large))
    checkRatio(`from the press to a large ${kind}`, 'ms', times, smallTimes, OPENING_LIMIT);
});
