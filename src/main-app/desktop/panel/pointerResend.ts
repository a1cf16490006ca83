import type { PageInput } from '../../../desktop-runtime/contract/pages.ts';
import type { Point, Rect } from '../../../desktop-runtime/contract/values.ts';
import type { AppWindow } from '../../../desktop-runtime/contract/windows.ts';

export interface PanelPointerResend {
  noteInput(input: PageInput): void;
  /** A window that moves under a resting pointer isn't told where the pointer is now. */
  resendAfterMove(window: AppWindow, moved: { before: Rect; bounds: Rect }): void;
}

export function createPanelPointerResend(cursor: () => Point): PanelPointerResend {
  let isPressed = false;
  return {
    noteInput(input) {
      if (input.kind === 'pointer') isPressed = input.phase === 'down';
    },
    resendAfterMove(window, { before, bounds }) {
      if (isPressed || (before.x === bounds.x && before.y === bounds.y)) return;
      const screen = cursor();
      const at = { x: screen.x - bounds.x, y: screen.y - bounds.y };
      const isInside = at.x >= 0 && at.y >= 0 && at.x < bounds.width && at.y < bounds.height;
      if (isInside) window.page.sendPointerMove(at, screen);
    },
  };
}
