import { withApp } from '../e2e/harness/withApp.ts';
import { checkRatio } from './ratio.ts';

/** The time from frame to frame while the sidebar scrolls briskly, with 2,000 Bots against 20. */
const FRAMES = 240;
const STEP_PX = 30;

async function frameTimes(bots: number): Promise<number[]> {
  let times: number[] = [];
  await withApp({ world: { bots }, size: { width: 1280, height: 800 } }, async ({ page }) => {
    await page.locator(`nav [aria-setsize="${bots}"]`).first().waitFor();
    await page.waitForTimeout(3000);
    times = await page.locator('.tamb-agents-sidebar__list').evaluate(
      async (list, [frames, stepPx]) => {
        const nextFrame = () => new Promise<number>(requestAnimationFrame);
        const stamps = [await nextFrame()];
        for (let direction = 1; stamps.length <= frames; stamps.push(await nextFrame())) {
          if (list.scrollTop + list.clientHeight >= list.scrollHeight - 1) direction = -1;
          if (list.scrollTop === 0) direction = 1;
          list.scrollTop += direction * stepPx;
        }
        return stamps.slice(1).map((stamp, index) => stamp - stamps[index]!);
      },
      [FRAMES, STEP_PX] as const,
    );
    console.log(`${bots} Bots: ${await page.locator('nav [data-agent-id]').count()} rows in the document`);
  });
  return times;
}

// The median would hide dropped frames.
const mean = (times: number[]) => [times.reduce((sum, time) => sum + time) / times.length];
checkRatio('a frame with 2,000 Bots', 'ms', mean(await frameTimes(2000)), mean(await frameTimes(20)), 1.25);
