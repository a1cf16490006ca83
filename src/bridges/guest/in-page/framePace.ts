import { type Handle, realClock } from '../../../foundation/clock.ts';
import { lazy } from '../../../foundation/lazy.ts';
import { createDelayPolicy } from '../../../foundation/timing/delay.ts';
import { intercept } from './client.ts';

export type FrameMode = 'interactive' | 'idle';

const FRAME_GAP_MS: Readonly<Record<FrameMode, number>> = { interactive: 0, idle: 500 };

let isHeld = false;
let mode: FrameMode = 'idle';
let lastAskedAt = Number.NEGATIVE_INFINITY;
/** The server sends nothing that wasn't asked for, so to hold the request is to hold the frames. */
let request: (() => void) | null = null;
let wait: Handle | null = null;

function askWhenDue(): void {
  wait?.dispose();
  if (isHeld || !request) return;
  const now = realClock.monotonicNow();
  const leftMs = lastAskedAt + FRAME_GAP_MS[mode] - now;
  if (leftMs > 0) {
    wait = createDelayPolicy({ name: 'guest-frame-pace', delayMs: leftMs }).arm(askWhenDue);
    return;
  }
  const ask = request;
  request = null;
  lastAskedAt = now;
  ask();
}

const pace = lazy(() =>
  intercept('requestFrame', (proceed) => {
    request = proceed;
    askWhenDue();
  }),
);

export function holdFrames(isNowHeld: boolean): Promise<void> {
  isHeld = isNowHeld;
  askWhenDue();
  return pace();
}

export function setFrameMode(next: FrameMode): Promise<void> {
  mode = next;
  askWhenDue();
  return pace();
}
