import type { Rect } from '../../desktop-runtime/contract/values.ts';
import { clamp } from '../../foundation/clamp.ts';

const DEFAULT_WINDOW_SIZE = { width: 1280, height: 832 } as const;
/** As much as the title bar of a usual desktop takes. */
const TITLE_BAR_PX = 40;

/** Below this, the app's columns no longer fit. */
export const TAMB_MIN_WINDOW_SIZE = { width: 480, height: 400 } as const;

/** The size of a window's page, cut to what the screen has room for. */
export const fitOnto = (
  workArea: Pick<Rect, 'width' | 'height'>,
  { width, height }: Pick<Rect, 'width' | 'height'>,
): { width: number; height: number } => ({
  width: clamp(width, TAMB_MIN_WINDOW_SIZE.width, workArea.width),
  height: clamp(height, TAMB_MIN_WINDOW_SIZE.height, workArea.height - TITLE_BAR_PX),
});

/** The size of a window that has no bounds to restore. A laptop's screen may be smaller than the usual size. */
export const firstWindowSize = (workArea: Pick<Rect, 'width' | 'height'> | undefined) =>
  workArea ? fitOnto(workArea, DEFAULT_WINDOW_SIZE) : DEFAULT_WINDOW_SIZE;
