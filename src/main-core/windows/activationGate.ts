import type { Page, PageInput } from '../../desktop-runtime/contract/pages.ts';
import { type Clock, elapsedMs, realClock } from '../../foundation/clock.ts';
import { contentIn } from '../../foundation/frames/contentFrames.ts';
import { isAppAddress } from './appAddresses.ts';

/** The user has let go of a button, or has pressed a key that asks for something. */
const isGesture = (input: PageInput): boolean =>
  (input.kind === 'pointer' && input.phase === 'up') ||
  (input.kind === 'key' && input.key.phase === 'down' && !input.key.isRepeat && input.key.key !== 'Escape');

/** Remembers the user's last gesture. */
export interface ActivationStamp {
  /** Whether it is fresh. Asking uses it up, so that one gesture opens one thing. */
  take(longestAgeMs: number): boolean;
}

export function stampActivation(page: Pick<Page, 'onInput'>, clock: Clock = realClock): ActivationStamp {
  let at: number | null = null;
  page.onInput((input) => {
    if (isGesture(input)) at = clock.monotonicNow();
  });
  return {
    take(longestAgeMs) {
      const isFresh = at !== null && elapsedMs(at, clock.monotonicNow()) <= longestAgeMs;
      at = null;
      return isFresh;
    },
  };
}

export type Admission = { kind: 'refused' } | { kind: 'admitted'; url: string };

export interface UserActivationGate {
  admit(url: string): Admission;
}

/** A page may look something up before it opens a link, but not much longer. */
const ACTIVATION_WINDOW_MS = 5000;

/** Where the user may follow links: in the app, in the texts that it puts into frames, and in canvases. */
const isTrusted = (url: string) =>
  isAppAddress(url) || url === 'about:srcdoc' || contentIn(url)?.scheme === 'tamb-canvas';

/** Lets an address out only right after a gesture of the user in the app, or in a canvas that it shows. */
export function createUserActivationGate(
  page: Pick<Page, 'onInput' | 'focusedFrameUrl'>,
  clock?: Clock,
): UserActivationGate {
  const stamp = stampActivation(page, clock);
  return {
    admit(url) {
      const { focusedFrameUrl } = page;
      const isAdmitted =
        focusedFrameUrl !== null && isTrusted(focusedFrameUrl) && stamp.take(ACTIVATION_WINDOW_MS);
      return isAdmitted ? { kind: 'admitted', url } : { kind: 'refused' };
    },
  };
}
