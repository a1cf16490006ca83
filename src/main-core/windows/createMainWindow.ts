import type { Facts } from '../../desktop-runtime/contract/facts.ts';
import type { AppWindow, WindowOptions, Windows } from '../../desktop-runtime/contract/windows.ts';
import type { Rect } from '../../desktop-runtime/contract/values.ts';
import type { WindowPlacement } from './restoreBounds.ts';
import { windowChromeOptions } from './windowChrome.ts';
import { firstWindowSize, TAMB_MIN_WINDOW_SIZE } from './windowSize.ts';

/** Tells the page that its window can't do what Wayland leaves to the desktop. */
const TAMB_WAYLAND_CLIENT_ARG = '--tamb-wayland';

export const pageArgsOf = ({ platform, display }: Pick<Facts, 'platform' | 'display'>): readonly string[] =>
  platform === 'linux' && display === 'wayland' ? [TAMB_WAYLAND_CLIENT_ARG] : [];

export interface MainWindowParts {
  windows: Windows;
  facts: Facts;
  icon?: string;
  bridge: string;
  script?: string;
  placement: WindowPlacement;
  /** The free part of the screen, if the desktop reports it. */
  workArea?: Rect | undefined;
  background: string;
  isShown: boolean;
  /** Attached in this order, in the turn in which the window is made. */
  watches: readonly ((window: AppWindow) => void)[];
}

/** Makes the window in which the app lives. Its document is loaded by the caller. */
export function createMainWindow(parts: MainWindowParts): AppWindow {
  const { windows, facts, icon, bridge, script, placement, workArea, background, isShown, watches } = parts;
  const options: WindowOptions = {
    title: facts.appName,
    ...(icon && { icon }),
    ...windowChromeOptions(facts.platform, background),
    content: placement.bounds ?? firstWindowSize(workArea),
    minimum: TAMB_MIN_WINDOW_SIZE,
    isShown,
    page: {
      bridge,
      ...(script && { script }),
      args: pageArgsOf(facts),
      mayEmbedGuests: true,
    },
  };
  const window = windows.open(options);
  if (placement.maximize) window.maximize();
  for (const watch of watches) watch(window);
  return window;
}
