import type { App } from './app.ts';
import { frames, type Painted, recordFrames, spread, steps, topsOf } from './paintedFrames.ts';

const worst = (values: readonly number[]) => Math.max(...values.map(Math.abs));

/**
 * Measured by the rows, since the scroll position also changes when a row above turns out to be smaller. Frames in
 * which the content shrinks, as when the typing indicator leaves, don't count: the view has to go back with its end.
 */
const stepsBack = (painted: readonly Painted[]): number[] =>
  painted.slice(1).flatMap(({ tops, totalPx }, at) => {
    const before = painted[at]!;
    const row = Object.keys(tops).find((id) => id in before.tops);
    return row === undefined || totalPx < before.totalPx ? [] : [tops[row]! - before.tops[row]!];
  });

/** What a reader does in a long conversation, each with its effect in pixels. For the journey and the benchmark. */
export function readerOf(app: App, onFrames: (painted: Painted[]) => void = () => {}) {
  const log = () => app.page.getByRole('log');
  const wait = (count: number) => frames(app.page, count);
  async function record(act: () => Promise<unknown>) {
    const painted = await recordFrames(app.page, act);
    onFrames(painted);
    return painted;
  }
  async function turnWheel(deltaY: number, times: number) {
    const { x, y, height } = (await log().boundingBox())!;
    await app.page.mouse.move(x + 30, y + height / 2);
    for (let turn = 0; turn < times; turn++) {
      await app.page.mouse.wheel(0, deltaY);
      await wait(2);
    }
    await app.page.waitForTimeout(400);
  }
  /** Waits until the end of the conversation has stood still for a while. */
  async function untilQuiet() {
    const state = () => log().evaluate((element) => `${element.scrollHeight} ${element.textContent.length}`);
    for (let last = ''; last !== (last = await state()); ) await app.page.waitForTimeout(500);
  }
  const endOf = (painted: Painted[]) => ({
    scrolledPx: spread(painted.map((frame) => frame.scrollTopPx)),
    behindPx: worst(painted.map((frame) => frame.overhangPx)),
    backwardsPx: Math.max(0, ...stepsBack(painted)),
  });

  return {
    log,
    record,
    turnWheel,
    untilQuiet,
    distanceFromEndPx: () =>
      log().evaluate((element) => element.scrollHeight - element.clientHeight - element.scrollTop),
    /** Waits until the answer has begun to grow. */
    async ask(prompt: string) {
      await app.chat.send(prompt);
      await app.page.waitForFunction((sent) => {
        const rows = [...document.querySelectorAll('[role="log"] article')];
        const at = rows.findLastIndex((row) => row.ariaLabel === 'You');
        return rows[at]?.textContent.startsWith(sent) && (rows[at + 1]?.textContent.length ?? 0) > 30;
      }, prompt);
      await wait(20);
    },
    async open(botName: string) {
      await app.chat.botRow(botName).click();
      await app.page.getByRole('main', { name: botName }).getByRole('article').first().waitFor();
      const painted = await record(() => wait(30));
      return { movedPx: spread(topsOf(painted)), first: painted[0]! };
    },
    readAlong: async (frameCount: number) => endOf(await record(() => wait(frameCount))),
    stay: async (frameCount: number) => spread(topsOf(await record(() => wait(frameCount)))),
    /**
     * Turns the wheel five times by 60 px, starting at the end, and gives how far the last four lead. The first turn
     * stops the view from following the answer, but its frame may still have followed a new line, and then shows less
     * of the turn.
     */
    async wheelUp() {
      // The growing row is the only one that is sure to be there throughout.
      const moves = async (turns: number) => {
        const painted = await record(() => turnWheel(-60, turns));
        return steps(topsOf(painted, Object.keys(painted[0]!.tops).at(-1)));
      };
      const first = await moves(1);
      const others = await moves(4);
      const upwards = first.findIndex((px) => px > 0);
      const fromFirstTurn = [...(upwards === -1 ? [] : first.slice(upwards)), ...others];
      return {
        againstPx: Math.abs(Math.min(0, ...fromFirstTurn)),
        othersPx: others.reduce((sum, px) => sum + px),
      };
    },
    /** Jumps to the top for each page, and watches the first row in view while the page lands. */
    async loadPages(count: number) {
      const seen = { movedPx: 0, landedPages: 0 };
      for (let page = 0; page < count; page++) {
        const painted = await record(() =>
          log().evaluate(async (element) => {
            element.scrollTop = 0;
            while (element.scrollTop < 1000) await new Promise(requestAnimationFrame);
          }),
        );
        const atTop = painted.findIndex((frame) => frame.scrollTopPx < 1000);
        if (atTop === -1) continue;
        const landing = painted.slice(atTop);
        const rowId = landing.find((frame) => frame.barePx <= 1)?.leadingRowId;
        seen.landedPages++;
        seen.movedPx = Math.max(
          seen.movedPx,
          spread(
            topsOf(
              landing.filter((frame) => frame.barePx <= 1),
              rowId,
            ),
          ),
        );
      }
      return seen;
    },
    /** As when a picture has loaded or a card opens. */
    async growRowsAbove() {
      const grow = (px: number) =>
        log().evaluate((element, extraPx) => {
          const { top } = element.getBoundingClientRect();
          for (const row of element.querySelectorAll('article'))
            if (row.getBoundingClientRect().bottom < top) row.style.paddingBottom = `${extraPx}px`;
        }, px);
      const painted = await record(async () => {
        for (const px of [40, 130, 0]) await grow(px).then(() => wait(4));
      });
      return spread(topsOf(painted));
    },
    async dragWindow(widths: readonly number[]) {
      const painted = await record(async () => {
        for (const width of widths) await app.resize({ width, height: 800 });
        await app.page.waitForTimeout(500);
      });
      // The row that the view keeps in place may be the one that crosses its edge, which may itself wrap anew.
      const ids = Object.keys(painted[0]!.tops);
      const at = ids.indexOf(painted[0]!.leadingRowId ?? '');
      return Math.min(...ids.slice(at - 1, at + 1).map((id) => spread(topsOf(painted, id))));
    },
    /** From the end to the top. */
    async dragScrollbar() {
      const box = (await log().boundingBox())!;
      const x = box.x + box.width - 5;
      await app.page.mouse.move(x, box.y + box.height - 22);
      const painted = await record(async () => {
        await app.page.mouse.down();
        await app.page.mouse.move(x, box.y + 40, { steps: 30 });
        await app.page.mouse.up();
      });
      return {
        scrolledShare: spread(painted.map((frame) => frame.scrollTopPx)) / painted[0]!.totalPx,
        barePx: worst(painted.map((frame) => frame.barePx)),
        mountedRows: worst(painted.map((frame) => Object.keys(frame.tops).length)),
      };
    },
    async fling() {
      const painted = await record(() => turnWheel(-600, 12));
      return worst(painted.map((frame) => frame.barePx));
    },
  };
}
