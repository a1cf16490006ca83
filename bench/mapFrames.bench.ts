import { withApp } from '../e2e/harness/withApp.ts';
import { checkRatio, median } from './ratio.ts';

/** A map of 20 places, panned and zoomed at every frame, against the same map standing still. */
const FRAMES = 240;
const MOST_LOST_SHARE = 0.02;

await withApp({ world: {}, size: { width: 1200, height: 800 } }, async (app) => {
  await app.chat.botRow('Server Bot').click();
  await app.chat.send('card places 20');
  await app.page.getByRole('button', { name: 'Open map full screen' }).click();
  const map = app.page.getByRole('application');
  await map.locator('[data-live] > [data-loaded]').first().waitFor();

  const frameTimes = (isMoving: boolean) =>
    map.evaluate(
      async (ground, { moves, frames }) => {
        const { left, top, width, height } = ground.getBoundingClientRect();
        const times: number[] = [];
        let last = await new Promise<number>(requestAnimationFrame);
        for (let frame = 0; frame < frames; frame++) {
          const turn = (frame / frames) * 4 * Math.PI;
          // Zooming in about one side and out about the other pans the map as well.
          const at = { clientX: left + width * (0.5 + 0.2 * Math.sin(turn / 2)), clientY: top + height / 2 };
          if (moves) ground.dispatchEvent(new WheelEvent('wheel', { ...at, deltaY: -16 * Math.sin(turn) }));
          const now = await new Promise<number>(requestAnimationFrame);
          times.push(now - last);
          last = now;
        }
        return times;
      },
      { moves: isMoving, frames: FRAMES },
    );

  // The local cloud draws its tiles on this machine, so the first pass only fetches them.
  await frameTimes(true);
  await app.page.getByRole('button', { name: 'Show all results' }).click();
  const [still, moving] = [await frameTimes(false), await frameTimes(true)];
  const lost = moving.filter((ms) => ms > 1.5 * median(still)).length;
  console.log(`lost frames: ${lost} of ${FRAMES}`);
  checkRatio('a frame of a moving map', 'ms', moving, still, 1.1);
  if (lost > FRAMES * MOST_LOST_SHARE) throw new Error('The map loses frames');
});
