import type { Rect } from '../../../desktop-runtime/contract/values.ts';
import type { AppWindow, WindowState } from '../../../desktop-runtime/contract/windows.ts';
import type { WindowStateFile } from '../../../main-core/windows/windowStateFile.ts';

const isSameRect = (one: Rect, other: Rect) =>
  one.x === other.x && one.y === other.y && one.width === other.width && one.height === other.height;

const isNormal = ({ isMaximized, isFullScreen, isMinimized, outer, normal }: WindowState) =>
  !isMaximized && !isFullScreen && !isMinimized && isSameRect(outer, normal);

/** Notes where the user puts the window. */
export function attachWindowStateEvents(
  window: AppWindow,
  file: Pick<WindowStateFile, 'note' | 'flush'>,
  // A window that opened maximized still has a size to come back to.
  initialBounds: Rect = isNormal(window.state) ? window.state.content : window.state.normal,
): void {
  let normalBounds = initialBounds;
  const note = () => {
    const { state } = window;
    if (isNormal(state)) normalBounds = state.content;
    file.note({ version: 1, normalBounds, isMaximized: state.isMaximized });
  };
  for (const event of ['resized', 'moved', 'maximized', 'unmaximized'] as const) window.on(event, note);
  window.on('closed', () => {
    note();
    file.flush();
  });
}

/** When the app quits, a chat's own window closes after the main one, and mustn't save its place as the main one's. */
export const attachPopoutStateEvents = (
  window: AppWindow,
  file: Pick<WindowStateFile, 'note' | 'flush'>,
  isQuitting: () => boolean,
): void =>
  attachWindowStateEvents(window, {
    note: (state) => !isQuitting() && file.note(state),
    flush: file.flush,
  });
