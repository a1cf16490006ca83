import type { VncSession } from '../../../contracts/bridges/vncClient.ts';
import { lazy } from '../../../foundation/lazy.ts';
import { nextLinkState, UNMEASURED_LINK } from './pictureQuality.ts';
import { intercept, sizeOf } from './client.ts';

/** A smaller frame says more about the link's delay than about its speed. */
const LEAST_SAMPLE_BYTES = 32 * 1024;

let isOn = false;
let link = UNMEASURED_LINK;
/** The frame that is coming in. Its first message only starts the clock: the server may have waited for a change. */
let frame: { beganAt: number; endedAt: number; bytes: number } | null = null;
const levels = new WeakMap<VncSession, number>();

function finishFrame(session: VncSession): void {
  const came = frame;
  frame = null;
  if (!isOn) return;
  if (came && came.bytes >= LEAST_SAMPLE_BYTES) {
    const mbps = (came.bytes * 8) / (Math.max(1, came.endedAt - came.beganAt) * 1000);
    link = nextLinkState(link, mbps, came.endedAt);
  }
  if (levels.get(session) !== link.quality) session.setQuality(link.quality);
  levels.set(session, link.quality);
}

const measure = lazy(() =>
  Promise.all([
    intercept('receive', (proceed, _session, data) => {
      const now = performance.now();
      frame = frame
        ? { ...frame, endedAt: now, bytes: frame.bytes + sizeOf(data) }
        : { beganAt: now, endedAt: now, bytes: 0 };
      proceed();
    }),
    intercept('requestFrame', (proceed, session) => {
      finishFrame(session);
      proceed();
    }),
  ]),
);

export async function adaptQuality(isNowOn: boolean): Promise<void> {
  isOn = isNowOn;
  await measure();
}
