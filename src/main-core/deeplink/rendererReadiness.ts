import type { LoadFailure, Navigation, Page } from '../../desktop-runtime/contract/pages.ts';
import { ABORTED_LOAD } from '../windows/netErrors.ts';
import type { DeepLinkActivationQueue } from './activationQueue.ts';

export interface RendererReadiness {
  /** The page has said whether it can take links. Signed out, it can't. */
  rendererAnnounced(isReady?: boolean): void;
  dispose(): void;
}

/** Tells the queue when the page can take links, and when it no longer can. */
export function watchRendererReadiness(
  page: Pick<Page, 'onNavigation' | 'onLoadFailed' | 'onProcessGone'>,
  queue: Pick<DeepLinkActivationQueue, 'markRendererReady' | 'markRendererNotReady'>,
): RendererReadiness {
  let hasAnnounced = false;
  let isNavigating = false;

  const documentGone = () => {
    hasAnnounced = false;
    isNavigating = false;
    queue.markRendererNotReady();
  };
  const stayedOnDocument = () => {
    if (!isNavigating) return;
    isNavigating = false;
    if (hasAnnounced) queue.markRendererReady();
  };
  const onNavigation = ({ phase, leavesDocument }: Navigation) => {
    if (phase === 'stopped') stayedOnDocument();
    else if (phase === 'committed') documentGone();
    else if (phase === 'started' && leavesDocument && !isNavigating) {
      isNavigating = true;
      queue.markRendererNotReady();
    }
  };
  const onLoadFailed = ({ isMainFrame, code }: LoadFailure) => {
    if (!isMainFrame) return;
    if (code === ABORTED_LOAD) stayedOnDocument();
    else documentGone();
  };

  const stops = [
    page.onNavigation(onNavigation),
    page.onLoadFailed(onLoadFailed),
    page.onProcessGone(documentGone),
  ];
  return {
    rendererAnnounced(isReady = true) {
      hasAnnounced = isReady;
      if (!isReady) queue.markRendererNotReady();
      else if (!isNavigating) queue.markRendererReady();
    },
    dispose: () => {
      for (const stop of stops) stop();
    },
  };
}
