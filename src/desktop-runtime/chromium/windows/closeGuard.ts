import { createDelayPolicy } from '../../../foundation/timing/delay.ts';
import type { LiveTarget } from '../pages/liveTarget.ts';

export interface CloseGuardParts {
  /** Whether the window is minimized, by the user or because it is hidden. */
  isAway(): boolean;
  mayClose(): boolean;
}

/** The browser brings a minimized window forward to ask, and leaves it dark if it has the answer before that. */
const coming = createDelayPolicy({ name: 'tamb-close-answer', delayMs: 250 });

/**
 * The page asks before it is left, and so lets the host decide on a close that the user began. The same question
 * comes before each navigation, which was judged elsewhere.
 */
export function guardClose({ session, id }: LiveTarget, { isAway, mayClose }: CloseGuardParts): void {
  let isLoading = false;
  /** The page itself wants to go elsewhere, and asks before anything is loaded. */
  let isGoing = false;
  const stay = () => (isLoading = false);

  session.on('Page.frameStartedNavigating', ({ frameId }) => {
    if (frameId === id) isLoading = true;
  });
  session.on('Page.frameNavigated', ({ frame }) => frame.id === id && stay());
  session.on('Page.frameStoppedLoading', ({ frameId }) => frameId === id && stay());
  session.on('Page.frameScheduledNavigation', ({ frameId }) => frameId === id && (isGoing = true));
  session.on('Page.frameClearedScheduledNavigation', ({ frameId }) => frameId === id && (isGoing = false));
  session.on('Page.javascriptDialogOpening', ({ type }) => {
    // The page stands still until it has an answer, and the app has dialogs of its own for all else.
    const comesForward = isAway();
    const accept = type === 'beforeunload' && (isLoading || isGoing || mayClose());
    const answer = () => session.tell('Page.handleJavaScriptDialog', { accept });
    if (comesForward && !accept) coming.arm(answer);
    else answer();
  });
  // The browser lets a page ask only once the user has done something in it.
  session.on('Page.loadEventFired', () =>
    session.tell('Runtime.evaluate', { expression: '0', userGesture: true }),
  );
}
