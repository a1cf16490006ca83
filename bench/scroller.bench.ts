import { steps } from '../e2e/harness/paintedFrames.ts';
import { readerOf } from '../e2e/harness/reader.ts';
import { withApp } from '../e2e/harness/withApp.ts';
import { raceOf } from './browser/streamRace.ts';
import { checkRatio } from './ratio.ts';

/**
 * The conversation on screen, in the real chat: what moves and how long frames take, with more and more history
 * loaded, and the race of a streamed answer against plain DOM. `--race` runs the race alone, `--slow` slows the
 * processor fourfold.
 */
const ENTRY_COUNTS = [100, 2000, 10_000];
const PAGE_ENTRIES = 60;
const isRaceAlone = process.argv.includes('--race');
const p95 = (values: number[]) =>
  values.toSorted((a, b) => a - b)[Math.floor(values.length * 0.95)] ?? Number.NaN;
const rounded = (figures: Record<string, number>) =>
  Object.entries(figures).map(([name, value]) => [name, Number(value.toFixed(2))] as const);

await withApp({ world: { history: 11_000 }, size: { width: 1200, height: 800 } }, async (app) => {
  let frameMs: number[] = [];
  const reader = readerOf(app, (painted) => frameMs.push(...steps(painted.map(({ atMs }) => atMs))));
  const session = await app.page.context().newCDPSession(app.page);
  const race = await raceOf(app, session);
  await app.page.emulateMedia({ reducedMotion: 'no-preference' });
  if (process.argv.includes('--slow')) await session.send('Emulation.setCPUThrottlingRate', { rate: 4 });

  const loadPages = (count: number) =>
    reader.log().evaluate(async (log, left) => {
      while (left-- > 0) {
        log.scrollTop = 0;
        while (log.scrollTop < 1000) await new Promise(requestAnimationFrame);
      }
    }, count);

  /** From the click, so the read of the conversation counts too. */
  const timeOpening = (name: string) =>
    app.chat.botRow(name).evaluate(async (row: HTMLElement, label) => {
      const startedAt = performance.now();
      row.click();
      const shown = `main[aria-label="${label}"] .tamb-plane:not([data-covered]) article`;
      do await new Promise(requestAnimationFrame);
      while (!document.querySelector(shown));
      return performance.now() - startedAt;
    }, name);

  async function pixels() {
    frameMs = [];
    await reader.ask('long');
    const glide = await reader.readAlong(90);
    await reader.untilQuiet();
    await reader.ask('stream 60');
    const fast = await reader.readAlong(60);
    const wheel = await reader.wheelUp();
    const stayPx = await reader.stay(30);
    await reader.untilQuiet();
    const flingPx = await reader.fling();
    const drag = await reader.dragScrollbar();
    await reader.turnWheel(-100, 3);
    const growthPx = await reader.growRowsAbove();
    const widthPx = await reader.dragWindow([1100, 1000, 900, 800, 700, 800, 900, 1000, 1100, 1200]);
    return {
      'pinned, instant: px behind': fast.behindPx,
      'pinned, gliding: px behind': glide.behindPx,
      'pinned, gliding: px backwards': glide.backwardsPx,
      'scrolled up in a reply: px moved': stayPx,
      'wheel in a reply: px against it': wheel.againstPx,
      'wheel in a reply: px of 240': wheel.othersPx,
      'rows grow above: px moved': growthPx,
      'window dragged: px moved': widthPx,
      'wheel flung: px bare': flingPx,
      'scrollbar dragged: px bare': drag.barePx,
      'scrollbar dragged: rows mounted': drag.mountedRows,
      'frame p95, ms': p95(frameMs),
      'longest frame, ms': Math.max(...frameMs),
    };
  }

  await reader.open('Box Bot');
  const { movedPx } = await reader.open('Server Bot');
  const openMs = await timeOpening('Box Bot');
  console.log(`opening: ${openMs.toFixed(0)} ms from the click, ${movedPx} px moved afterwards`);

  // The first answer warms up.
  await race.inChat(reader);
  const table: Record<string, Record<string, number>> = {};
  const results = [];
  let loaded = PAGE_ENTRIES;
  for (const entries of ENTRY_COUNTS) {
    const pages = Math.ceil((entries - loaded) / PAGE_ENTRIES);
    const watched = isRaceAlone ? 0 : Math.min(pages, 20);
    await loadPages(pages - watched);
    const prepend = await reader.loadPages(watched);
    loaded += pages * PAGE_ENTRIES;

    const result = await race.inChat(reader);
    results.push(result);
    const figures = {
      'update at the start, all main thread, ms': result.startMs,
      'update at the end, all main thread, ms': result.endMs,
      'update at the end, script, ms': result.scriptMs,
      'key to paint p95, ms': p95(result.keyMs),
      ...(!isRaceAlone && { 'pages land above: px moved': prepend.movedPx, ...(await pixels()) }),
    };
    for (const [name, value] of rounded(figures)) (table[name] ??= {})[`${entries} entries`] = value;
  }
  console.table(table);
  await app.page.waitForTimeout(2000);
  console.log(`nothing happens: ${(await race.busyMsIn(2000)).toFixed(1)} ms of main thread in 2 s`);

  const [short, long] = [results[0]!, results.at(-1)!];
  const [alone, belowHistory] = [await race.inPlainDom(0), await race.inPlainDom(10_000)];
  console.log(
    `plain DOM without any history: ${alone.endMs.toFixed(2)} ms, ratio ${(long.endMs / alone.endMs).toFixed(2)}`,
  );
  const checks = [
    () =>
      checkRatio(
        'a streamed update below 10,000 entries, against plain DOM',
        'ms',
        [long.endMs],
        [belowHistory.endMs],
        2,
      ),
    () => checkRatio('the same, against one below 100', 'ms', [long.endMs], [short.endMs], 1.2),
    () => checkRatio('its script, against that below 100', 'ms', [long.scriptMs], [short.scriptMs], 1.2),
    () => checkRatio('at the end of the answer, against its start', 'ms', [long.endMs], [long.startMs], 1.2),
  ];
  const failures = (await Promise.allSettled(checks.map(async (check) => check()))).filter(
    ({ status }) => status === 'rejected',
  );
  if (failures.length > 0) throw new Error(`${failures.length} of the ratios are above their limits`);
});
