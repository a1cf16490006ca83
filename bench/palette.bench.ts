/*
 * Drives the palette inside the running app by synthetic keys and times how long each takes to
 * show in the layout. The timing function runs in the page and hands its lists of times back. The
 * app is closed and its installation removed before the limits are checked, so a failed check
 * can't skip that cleanup.
 */
import { installApp } from '../e2e/harness/installation.ts';
import { timeWhen } from './browser/timeWhen.ts';
import { checkRatio } from './ratio.ts';

/** From a key to the palette's new layout, among 2,000 Bots, against one frame. */
const BOTS = 2000;
const FRAME_MS = 1000 / 60;

/** Runs in the page. */
async function timeKeys() {
  // Whatever this function uses must stand inside it, since only its source text reaches the page.
  const rest = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms));
  const press = (target: Element, key: string, ctrlKey = false) =>
    target.dispatchEvent(new KeyboardEvent('keydown', { key, ctrlKey, bubbles: true, cancelable: true }));
  async function time(act: () => void) {
    await rest(80);
    const startedAt = performance.now();
    act();
    // React draws what a key has changed in a microtask.
    for (let turn = 0; turn < 5; turn++) await Promise.resolve();
    // Reading clientHeight makes the browser lay the page out, so that work falls within the
    // measured time.
    while (!document.querySelector('.tamb-palette [role="option"]')?.clientHeight) await rest(0);
    return performance.now() - startedAt;
  }

  const times = { opening: [] as number[], typing: [] as number[], moving: [] as number[] };
  await rest(3000);
  for (let round = 0; round < 9; round++) {
    times.opening.push(await time(() => press(document.body, 'k', true)));
    const field = document.querySelector('.tamb-palette input')!;
    for (const letter of `ma fe ${round + 1}`)
      times.typing.push(await time(() => document.execCommand('insertText', false, letter)));
    for (let step = 0; step < 4; step++) times.moving.push(await time(() => press(field, 'ArrowDown')));
    // The same key closes the palette, so the next round times an opening again.
    press(field, 'k', true);
    await rest(200);
  }
  return times;
}

const installation = await installApp({ world: { bots: BOTS } });
const app = await installation.launch();
await app.settled;
await installation.signIn(app);
await app.ask(timeWhen(`document.querySelector('nav [aria-setsize="${BOTS}"]') !== null`));
const times = await app.ask<Awaited<ReturnType<typeof timeKeys>>>(`(${String(timeKeys)})()`);
await app.quit();
await installation.remove();

for (const [what, taken] of Object.entries(times))
  console.log(`${what}, slowest: ${Math.max(...taken).toFixed(1)} ms`);
// checkRatio throws at the first median above 16.7 ms, so the slowest times are all printed
// before.
for (const [what, taken] of Object.entries(times).toReversed())
  checkRatio(`${what} in the palette with ${BOTS} Bots`, 'ms', taken, [FRAME_MS], 1);
