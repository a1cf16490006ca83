import { setTimeout as sleep } from 'node:timers/promises';
import type { CDPSession } from 'playwright-core';
import type { App } from '../../e2e/harness/app.ts';
import type { readerOf } from '../../e2e/harness/reader.ts';
import { streamedAnswer } from '../../src/local-cloud/scripted-bot/scripts/richText.ts';

const UPDATES = 300;
const UPDATE_MS = 1000 / 30;
/** A little less than a fifth of the answer, so that neither its beginning nor its end is counted. */
const STRETCH_MS = 1700;
const KEY_MS = 150;

/** The main thread's time for one update of a long answer, while somebody types. */
export async function raceOf(app: App, session: CDPSession) {
  // The thread's own clock: other processes on the machine don't count.
  await session.send('Performance.enable', { timeDomain: 'threadTicks' });
  async function spentIn(ms: number) {
    const read = async () => {
      const { metrics } = await session.send('Performance.getMetrics');
      const msOf = (name: string) =>
        1000 * (metrics.find((metric) => metric.name === name)?.value ?? Number.NaN);
      return { allMs: msOf('TaskDuration'), scriptMs: msOf('ScriptDuration') };
    };
    const before = await read();
    await sleep(ms);
    const after = await read();
    return { allMs: after.allMs - before.allMs, scriptMs: after.scriptMs - before.scriptMs };
  }

  /** `progress` gives the share of the answer that has come, and must be cheap. */
  async function measure(progress: () => Promise<number>) {
    const keys = await app.page.evaluateHandle(() => {
      const times: number[] = [];
      const listening = new AbortController();
      const onKey = ({ timeStamp }: Event) =>
        requestAnimationFrame(() => setTimeout(() => times.push(performance.now() - timeStamp)));
      addEventListener('keydown', onKey, { capture: true, signal: listening.signal });
      return { times, listening };
    });
    const typist = setInterval(() => void app.page.keyboard.press('a'), KEY_MS);
    async function stretch() {
      const from = await progress();
      const { allMs, scriptMs } = await spentIn(STRETCH_MS);
      const updates = ((await progress()) - from) * UPDATES;
      return { allMs: allMs / updates, scriptMs: scriptMs / updates };
    }
    const start = await stretch();
    while ((await progress()) < 0.79) await sleep(50);
    const end = await stretch();
    clearInterval(typist);
    const keyMs = await keys.evaluate(({ times, listening }) => (listening.abort(), times));
    return { startMs: start.allMs, endMs: end.allMs, scriptMs: end.scriptMs, keyMs };
  }

  return {
    busyMsIn: async (ms: number) => (await spentIn(ms)).allMs,
    async inChat(reader: ReturnType<typeof readerOf>) {
      await app.chat.send('stream');
      const startedAt = performance.now();
      await sleep(600);
      const result = await measure(async () => (performance.now() - startedAt) / (UPDATES * UPDATE_MS));
      await reader.untilQuiet();
      await app.chat.field.fill('');
      return result;
    },
    /** In the same window, with the app out of sight. */
    async inPlainDom(historyRows: number) {
      const plain = await app.page.evaluateHandle(
        ({ rows, text, updates, updateMs }) => {
          for (const child of document.body.children)
            if (child instanceof HTMLElement) child.style.display = 'none';
          const [log, answer] = [document.createElement('div'), document.createElement('div')];
          const field = document.createElement('textarea');
          log.style.cssText =
            'height: 700px; width: 640px; overflow: auto; white-space: pre-wrap; font-size: 15px; line-height: 22px';
          for (let row = 0; row < rows; row++)
            log.appendChild(document.createElement('p')).append(`Answer ${row}`);
          log.append(answer);
          document.body.append(log, field);
          field.focus();
          const state = { done: 0, remove: () => [log, field].forEach((element) => element.remove()) };
          const upTo = (update: number) => Math.round((text.length * update) / updates);
          const timer = setInterval(() => {
            answer.append(text.slice(upTo(state.done), upTo(++state.done)));
            log.scrollTop = log.scrollHeight;
            if (state.done === updates) clearInterval(timer);
          }, updateMs);
          return state;
        },
        { rows: historyRows, text: streamedAnswer(), updates: UPDATES, updateMs: UPDATE_MS },
      );
      await sleep(600);
      const result = await measure(async () => (await plain.evaluate(({ done }) => done)) / UPDATES);
      await sleep(600);
      await plain.evaluate(({ remove }) => remove());
      return result;
    },
  };
}
