import { ignoreDevToolsError } from '../browser/devtools.ts';
import type { LiveTarget } from '../pages/liveTarget.ts';

/**
 * The page asks before it is left, and so lets the host decide on a close that the user began. The same question
 * comes before each navigation, which was judged elsewhere.
 */
export function guardClose({ session, id }: LiveTarget, mayClose: () => boolean): void {
  let isLeaving = false;
  const stay = () => (isLeaving = false);

  session.on('Page.frameStartedNavigating', ({ frameId }) => {
    if (frameId === id) isLeaving = true;
  });
  session.on('Page.frameNavigated', ({ frame }) => frame.id === id && stay());
  session.on('Page.frameStoppedLoading', ({ frameId }) => frameId === id && stay());
  session.on('Page.frameRequestedNavigation', ({ frameId }) => {
    if (frameId !== id) return;
    isLeaving = true;
    // The page can't answer before the question, if there is one, has been settled.
    session.send('Runtime.evaluate', { expression: '0' }).then(stay, ignoreDevToolsError);
  });
  session.on('Page.javascriptDialogOpening', ({ type }) => {
    // The page stands still until it has an answer, and the app has dialogs of its own for all else.
    const accept = type === 'beforeunload' && (isLeaving || mayClose());
    session.tell('Page.handleJavaScriptDialog', { accept });
  });
  // The browser lets only a page that was used once ask at all.
  session.on('Page.loadEventFired', () =>
    session.tell('Runtime.evaluate', { expression: '0', userGesture: true }),
  );
}
