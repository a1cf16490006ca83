import type { Page } from '../../desktop-runtime/contract/pages.ts';
import { ABORTED_LOAD } from './netErrors.ts';

export interface StaleArchiveOptions {
  documentUrl: string;
  /** Changes when the app's files on disk are replaced. */
  readArchiveIdentity(): string;
  relaunch(): void;
}

/** An update may replace the app's files while it runs. A page that loads anew then needs the new host too. */
export interface StaleArchiveWatch {
  watch(page: Page): void;
  /** For all reloads that the host starts. */
  reload(page: Page): void;
}

export function watchStaleArchive(options: StaleArchiveOptions): StaleArchiveWatch {
  const { documentUrl, readArchiveIdentity } = options;
  const firstIdentity = readArchiveIdentity();
  const hasChanged = () => readArchiveIdentity() !== firstIdentity;
  let hasLoadedOnce = false;
  let hasRelaunched = false;
  const relaunch = () => {
    if (hasRelaunched) return;
    hasRelaunched = true;
    options.relaunch();
  };

  return {
    watch(page) {
      let hasFailed = false;
      page.onLoaded(() => {
        if (!hasFailed) hasLoadedOnce = true;
        hasFailed = false;
      });
      page.onLoadFailed(({ isMainFrame, code, url }) => {
        if (!isMainFrame || code === ABORTED_LOAD) return;
        hasFailed = true;
        if (hasLoadedOnce && url === documentUrl) relaunch();
      });
      page.judgeNavigation(({ isMainFrame, url }) => {
        if (!isMainFrame || url !== documentUrl || !hasChanged()) return true;
        relaunch();
        return false;
      });
    },
    reload(page) {
      if (hasChanged()) relaunch();
      else page.reload();
    },
  };
}
