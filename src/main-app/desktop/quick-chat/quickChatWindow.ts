import type { DesktopRuntime } from '../../../desktop-runtime/contract/desktopRuntime.ts';
import type { Rect } from '../../../desktop-runtime/contract/values.ts';
import type { AppWindow } from '../../../desktop-runtime/contract/windows.ts';
import { appDocumentUrl } from '../../../main-core/windows/appAddresses.ts';
import { pageArgsOf } from '../../../main-core/windows/createMainWindow.ts';
import { roundedShapeOf } from '../windows/roundedShape.ts';

/** Tells the page to show only the line to the main Bot. */
const ROLE_ARG = '--tamb-role=quick-chat';

const WIDTH = 640;
/** The height of one line; the page tells of more. */
export const LINE_HEIGHT = 56;
/** Share of the free height above the window, which keeps it clear of what is read in the middle. */
const SHARE_ABOVE = 0.28;

/** On the display where the user is. */
export function boundsAtCursor({ displays }: Pick<DesktopRuntime['system'], 'displays'>): Rect {
  const { workArea } = displays.near({ ...displays.cursor(), width: 1, height: 1 });
  return {
    x: Math.round(workArea.x + (workArea.width - WIDTH) / 2),
    y: Math.round(workArea.y + workArea.height * SHARE_ABOVE),
    width: WIDTH,
    height: LINE_HEIGHT,
  };
}

export const shapeOf = ({ width, height }: Pick<Rect, 'width' | 'height'>): Rect[] =>
  roundedShapeOf({ x: 0, y: 0, width, height }, 18);

export interface QuickChatWindowParts {
  runtime: Pick<DesktopRuntime, 'facts' | 'windows'>;
  bridge: string;
  background: string;
  content: Rect;
  /** Everything that has to be in place before the document loads. */
  prepare(window: AppWindow): void;
}

export function openQuickChatWindow(parts: QuickChatWindowParts): AppWindow {
  const { runtime, bridge, background, content, prepare } = parts;
  const { facts, windows } = runtime;
  const window = windows.open({
    title: facts.appName,
    frame: 'plain',
    background,
    content,
    isOnTaskbar: false,
    isAlwaysOnTop: true,
    borrowsFocus: true,
    isShown: false,
    page: { bridge, args: [ROLE_ARG, ...pageArgsOf(facts)] },
  });
  window.floating?.setInputShape(shapeOf(content));
  prepare(window);
  // A failed load is heard by the controller, which then has no window.
  window.page.load(appDocumentUrl('main')).catch(() => {});
  return window;
}
