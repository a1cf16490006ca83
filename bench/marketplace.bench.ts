import { installApp } from '../e2e/harness/installation.ts';
import { timeWhen } from './browser/timeWhen.ts';
import { checkRatio } from './ratio.ts';

/**
 * From a press to the marketplace with 500 plugins, and from a key to what it finds. The palette, which opens within a
 * frame (see its own benchmark), is the measure: the marketplace has two.
 */
const PLUGINS = 500;
/** Two frames, and what a busy machine takes between the steps of a view that opens. */
const LIMIT = 2.5;

/** Runs in the page. */
async function timeMarketplace() {
  const rest = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms));
  async function time(act: () => void, selector: string) {
    await rest(150);
    const startedAt = performance.now();
    act();
    while (!document.querySelector(selector)?.clientHeight) await rest(0);
    return performance.now() - startedAt;
  }
  const pressPalette = () =>
    document.body.dispatchEvent(
      new KeyboardEvent('keydown', { key: 'k', ctrlKey: true, bubbles: true, cancelable: true }),
    );
  const entry = [...document.querySelectorAll<HTMLElement>('nav button')].find(
    ({ textContent }) => textContent === 'Marketplace',
  )!;
  const times = { opening: [] as number[], typing: [] as number[], palette: [] as number[] };
  // Until its code and the catalogue are there.
  await rest(4000);
  for (let round = 0; round < 9; round++) {
    times.opening.push(await time(() => entry.click(), '.tamb-plugins-row'));
    document.querySelector<HTMLElement>('.tamb-plugins-search input')!.focus();
    for (const letter of 'sample')
      times.typing.push(
        await time(
          () => document.execCommand('insertText', false, letter),
          '.tamb-plugins-search [role="option"]',
        ),
      );
    document.querySelector<HTMLElement>('.tamb-marketplace header button')!.click();
    await rest(300);
    times.palette.push(await time(pressPalette, '.tamb-palette [role="option"]'));
    pressPalette();
    await rest(300);
  }
  return times;
}

const installation = await installApp({ world: 'everyday' });
await installation.cloud.control.setHabits({ mcp: { furtherPlugins: PLUGINS } });
const app = await installation.launch();
await app.settled;
await installation.signIn(app);
await app.ask(
  timeWhen(`[...document.querySelectorAll('nav button')].some((one) => one.textContent === 'Marketplace')`),
);
const { palette, ...times } = await app.ask<Awaited<ReturnType<typeof timeMarketplace>>>(
  `(${String(timeMarketplace)})()`,
);
await app.quit();
await installation.remove();

for (const [what, taken] of Object.entries(times))
  checkRatio(`${what} in a marketplace of ${PLUGINS} plugins`, 'ms', taken, palette, LIMIT);
