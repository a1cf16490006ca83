import { setTimeout as sleep } from 'node:timers/promises';
import { readerOf } from '../e2e/harness/reader.ts';
import { withApp } from '../e2e/harness/withApp.ts';
import { raceOf } from './browser/streamRace.ts';
import { checkRatio } from './ratio.ts';

/** What a streamed word costs in the real chat below 500 cards, and below the same messages without their cards. */
const UPDATES_A_SECOND = 60;
const STRETCH_MS = 1000;

await withApp({ world: {}, size: { width: 1200, height: 800 } }, async (app) => {
  const reader = readerOf(app);
  const race = await raceOf(app, await app.page.context().newCDPSession(app.page));

  async function loadHistory(prompt: string) {
    await app.chat.send(prompt);
    await sleep(1500);
    await reader.log().evaluate(async (log) => {
      // A page that lands above moves the view down. When none does any more, all are there.
      do {
        log.scrollTop = 0;
        await new Promise((resolve) => setTimeout(resolve, 400));
      } while (log.scrollTop > 100);
    });
  }

  async function updateCostsMs(): Promise<number[]> {
    await app.chat.send(`stream ${UPDATES_A_SECOND}`);
    await sleep(STRETCH_MS);
    const costs: number[] = [];
    while (costs.length < 3) costs.push((await race.busyMsIn(STRETCH_MS)) / UPDATES_A_SECOND);
    await reader.untilQuiet();
    return costs;
  }

  await app.chat.botRow('Box Bot').click();
  const costs = { cards: [] as number[], plain: [] as number[] };
  // The cards go first and last, so that neither warming up nor a drift of the machine favours them.
  for (const variant of ['cards', 'plain', 'cards'] as const) {
    await loadHistory(`card history ${variant}`);
    costs[variant].push(...(await updateCostsMs()));
  }
  checkRatio('a streamed update below 500 cards, and below their prose', 'ms', costs.cards, costs.plain, 1.2);
});
