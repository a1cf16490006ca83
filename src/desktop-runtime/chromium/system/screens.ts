import type { Channels } from '../../contract/channels.ts';
import type { Display, Displays } from '../../contract/system.ts';
import type { Rect } from '../../contract/values.ts';
import { createListeners } from '../../../foundation/ports/listeners.ts';
import { structuralEquals } from '../../../foundation/resources/structuralEquals.ts';
import type { DesktopDisplay } from '../x11/desktopDisplay.ts';

export const SCREENS_CHANNEL = 'tamb-screens';

/** Until the first window is open only some desktops tell of their displays. On others the list is empty. */
export function createDisplays(
  desktop: Pick<DesktopDisplay, 'screens' | 'noteScale' | 'cursor'>,
  channels: Channels,
): Displays {
  let seenByPage: readonly Display[] | null = null;
  const changed = createListeners();
  channels.onNote(SCREENS_CHANNEL, (_, screens) => {
    const before = all();
    seenByPage = screens as unknown as Display[];
    // Whoever hears of the change may place a window at once.
    desktop.noteScale(primary().scale);
    if (!structuralEquals(before, seenByPage)) changed.tell();
  });
  const all = () => seenByPage ?? desktop.screens;
  const primary = () => all().find(({ isPrimary }) => isPrimary) ?? all()[0] ?? UNKNOWN;
  return {
    all: () => [...all()],
    primary,
    near: (rect) =>
      all().reduce(
        (nearest, display) =>
          overlapOf(display.area, rect) > overlapOf(nearest.area, rect) ? display : nearest,
        primary(),
      ),
    cursor: desktop.cursor,
    onChanged: changed.add,
  };
}

/** The smallest that the app is made for. */
const AREA = { x: 0, y: 0, width: 1280, height: 720 };
const UNKNOWN: Display = { area: AREA, workArea: AREA, scale: 1, isPrimary: true };

function overlapOf(one: Rect, other: Rect): number {
  const width = Math.min(one.x + one.width, other.x + other.width) - Math.max(one.x, other.x);
  const height = Math.min(one.y + one.height, other.y + other.height) - Math.max(one.y, other.y);
  return Math.max(0, width) * Math.max(0, height);
}
