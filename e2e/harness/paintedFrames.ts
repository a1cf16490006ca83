import type { Page } from 'playwright-core';

/** What one frame paints of the conversation, against its viewport. */
export interface Painted {
  /** Tops of the mounted rows, by their ids. */
  tops: Record<string, number>;
  /** The first row that begins in view. */
  leadingRowId: string | undefined;
  /** How far the last row, with the room below it, ends below the viewport. */
  overhangPx: number;
  /** The widest strip of the viewport that no row covers, without the edges' own room. */
  barePx: number;
  scrollTopPx: number;
  totalPx: number;
  atMs: number;
}

export const frames = (page: Page, count: number): Promise<void> =>
  page.evaluate(async (left) => {
    while (left-- > 0) await new Promise(requestAnimationFrame);
  }, count);

export const spread = (values: readonly number[]): number => Math.max(...values) - Math.min(...values);
export const steps = (values: readonly number[]): number[] =>
  values.slice(1).map((value, index) => value - values[index]!);

/** NaN for a frame that lacks the row, so that no limit lets it pass. */
export const topsOf = (painted: readonly Painted[], rowId = painted[0]?.leadingRowId): number[] =>
  painted.map(({ tops }) => tops[rowId ?? ''] ?? Number.NaN);

/**
 * An intersection observer made in an animation frame first reports the boxes as that frame paints them.
 * Reading them afterwards would miss a jump that lasts one frame. Frames in which no row shows are left out.
 */
export async function recordFrames(page: Page, act: () => Promise<unknown>): Promise<Painted[]> {
  const recording = await page.evaluateHandle(() => {
    const [TOP_EDGE_PX, BOTTOM_EDGE_PX] = [20, 32];
    const state = { painted: [] as Painted[], isOn: true };
    let frameCount = 0;
    const look = (atMs: number) => {
      if (!state.isOn) return;
      requestAnimationFrame(look);
      const viewport = document.querySelector('.tamb-plane:not([data-covered], [inert] *) > [role="log"]');
      if (!viewport) return;
      // A busy page hears of several frames at once, in no set order.
      const frame = frameCount++;
      const observer = new IntersectionObserver((entries) => {
        observer.disconnect();
        mounts.disconnect();
        // On a busy page, entries of later frames may be among these.
        const [ofViewport, ofSpacer, ...ofRows] = entries.filter(({ time }) => time === entries[0]!.time);
        const { top, bottom } = ofViewport!.boundingClientRect;
        const rows = ofRows
          .map(({ target, boundingClientRect: box }) => ({ id: target.getAttribute('data-row-id')!, box }))
          .filter(({ box }) => box.height > 0)
          .sort((one, other) => one.box.top - other.box.top);
        if (rows.length === 0) return;
        let [coveredTo, barePx] = [top + TOP_EDGE_PX, 0];
        for (const { box } of rows.filter((row) => row.box.bottom > top && row.box.top < bottom)) {
          barePx = Math.max(barePx, box.top - coveredTo);
          coveredTo = Math.max(coveredTo, box.bottom);
        }
        state.painted[frame] = {
          tops: Object.fromEntries(rows.map(({ id, box }) => [id, box.top - top])),
          leadingRowId: rows.slice(1).find(({ box }) => box.top >= top)?.id,
          overhangPx: rows.at(-1)!.box.bottom + BOTTOM_EDGE_PX - bottom,
          barePx: Math.max(barePx, bottom - BOTTOM_EDGE_PX - coveredTo),
          scrollTopPx: top - ofSpacer!.boundingClientRect.top,
          totalPx: ofSpacer!.boundingClientRect.height,
          atMs,
        };
      });
      const observeAll = () => {
        for (const element of [
          viewport,
          ...viewport.querySelectorAll('.tamb-scroller__spacer, [data-row-id]'),
        ])
          observer.observe(element);
      };
      observeAll();
      // The page's own callbacks of this frame may still mount rows.
      const mounts = new MutationObserver(observeAll);
      mounts.observe(viewport, { childList: true, subtree: true });
    };
    requestAnimationFrame(look);
    return state;
  });
  await frames(page, 2);
  await act();
  await frames(page, 3);
  return recording.evaluate((state) => {
    state.isOn = false;
    return state.painted.filter(Boolean);
  });
}
