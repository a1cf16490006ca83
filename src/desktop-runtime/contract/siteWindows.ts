import type { Stop } from '../../foundation/ports/listeners.ts';
import type { Page } from './pages.ts';
import type { AppWindow } from './windows.ts';

export interface SiteWindowOptions {
  content: { width: number; height: number };
  /** It opens over the middle of this one. */
  over?: AppWindow | null;
  /** Lets its page come from this computer, as only a development build may. */
  mayBeLocal?: boolean;
}

/**
 * A page of another site in a window of its own, such as one to sign in at. It has no bridge, and whatever it stores
 * is kept apart from everything else and ends with it.
 */
export interface SiteWindow {
  /** Only moves of the page itself are judged, not those of frames in it. Addresses come with their "#" part. */
  page: Pick<Page, 'load' | 'judgeNavigation' | 'onNavigation'>;
  readonly isGone: boolean;
  /** Tells nothing when the host itself closes it. */
  onClosedByUser(fn: () => void): Stop;
  close(): void;
}

export interface SiteWindows {
  open(options: SiteWindowOptions): SiteWindow;
}
