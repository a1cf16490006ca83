import { createListeners } from '../../../foundation/ports/listeners.ts';
import { createDeadlinePolicy } from '../../../foundation/timing/deadline.ts';
import type { Theme, ThemeSource } from '../../contract/system.ts';
import type { Session } from '../browser/devtools.ts';
import { askAtOnce } from '../desktop-services/askAtOnce.ts';
import type { BusObject } from '../desktop-services/bus.ts';

export interface FollowedTheme extends Theme {
  /** Resolves when the system has said what it looks like, or won't. */
  ask(): Promise<void>;
  /** Gives the page the app's choice in place of the system's. */
  dress(page: Session): void;
  /** The browser follows the system by itself, so an undressed page knows of each change. */
  hearPage(isDark: boolean): void;
}

export function createTheme(pages: () => Session[]): FollowedTheme {
  const changed = createListeners();
  let source: ThemeSource = 'system';
  let isSystemDark = false;

  const isDark = () => (source === 'system' ? isSystemDark : source === 'dark');
  const change = (apply: () => void) => {
    const before = [source, isDark()].join();
    apply();
    if ([source, isDark()].join() !== before) changed.tell();
  };
  const dress = (page: Session) =>
    page.tell('Emulation.setEmulatedMedia', {
      features: [{ name: 'prefers-color-scheme', value: source === 'system' ? '' : source }],
    });

  return {
    get source() {
      return source;
    },
    set source(next) {
      change(() => (source = next));
      for (const page of pages()) dress(page);
    },
    isDark,
    onChanged: changed.add,
    dress,
    hearPage(isPageDark) {
      if (source === 'system') change(() => (isSystemDark = isPageDark));
    },
    ask: () =>
      answering
        .run(askDesktop)
        .then((answer) => change(() => (isSystemDark = answer)))
        .catch(() => {}),
  };
}

const SETTINGS: BusObject = {
  service: 'org.freedesktop.portal.Desktop',
  path: '/org/freedesktop/portal/desktop',
  interface: 'org.freedesktop.portal.Settings',
};

/** Asks the desktop's portal, where 1 stands for a wish for dark. */
async function askDesktop(signal: AbortSignal): Promise<boolean> {
  const setting = ['org.freedesktop.appearance', 'color-scheme'];
  const answer = await askAtOnce(SETTINGS, 'Read', setting, signal).catch(() => '');
  return /uint32 1\b/.test(answer);
}

/** The start waits for the answer, which may never come from a desktop without the portal. */
const answering = createDeadlinePolicy({ name: 'tamb-desktop-theme', timeoutMs: 300 });
