import type { Clock } from '../../../foundation/clock.ts';
import { createDelayPolicy } from '../../../foundation/timing/delay.ts';
import { createTimerSlot } from '../../../foundation/timing/timerSlot.ts';
import { text } from '../../../foundation/validate/namedValidators.ts';
import { rpcNullable } from '../../../foundation/validate/rpcValidator.ts';
import type { DesktopClient } from '../../client/transport/desktopClient.ts';
import { openWindowChannel } from '../../client/transport/windowChannel.ts';
import { reportOutcome } from '../../platform/errorReports.ts';
import { typedWith } from '../typedAhead.ts';
import { palette } from './paletteState.ts';

const LONGEST_CHANGE_MS = 3_000;
/** A main window that was closed has to start first. */
const LONGEST_START_MS = 15_000;

/** A query, or null from a new main window: windows that still wait for its palette then ask again. */
const shareWishes = (onHeard: (query: string | null) => void) =>
  openWindowChannel('palette-wishes', rpcNullable(text), onHeard);

/** In the main window: opens the palette for the windows that have none. */
export function answerPaletteWishes(): () => void {
  const windows = shareWishes((query) => {
    if (query !== null) palette.open(query);
  });
  windows.tell(null);
  return windows.dispose;
}

/**
 * In a chat's own window, which never turns to another chat: its shortcut brings up the main window with the palette.
 * Until that has the keyboard, what is typed belongs to the query, and Enter sends no prompt.
 */
export function createPaletteWish({
  desktop,
  clock,
}: {
  desktop: Pick<DesktopClient, 'focusWindow'>;
  clock: Clock;
}) {
  let query: string | null = null;
  let hasLeft = false;
  const windows = shareWishes((told) => {
    if (told === null && query !== null) windows.tell(query);
  });
  const change = createTimerSlot();
  const onKeyDown = (event: KeyboardEvent) => {
    event.preventDefault();
    event.stopImmediatePropagation();
    query = typedWith(query ?? '', event) ?? query;
    if (hasLeft) windows.tell(query);
  };
  const giveKeysBack = () => {
    change.clear();
    removeEventListener('keydown', onKeyDown, { capture: true });
  };
  // A busy page hears that it has lost the keyboard before it gets the last keys.
  const onBlur = () => {
    if (query === null) return;
    hasLeft = true;
    change.arm(
      createDelayPolicy({ name: 'palette-wish-start', delayMs: LONGEST_START_MS, clock }).arm(forget),
    );
    if (query) windows.tell(query);
  };
  const forget = () => {
    giveKeysBack();
    query = null;
    hasLeft = false;
  };
  addEventListener('blur', onBlur);
  addEventListener('focus', forget);
  return {
    make() {
      query = '';
      hasLeft = false;
      windows.tell(query);
      addEventListener('keydown', onKeyDown, { capture: true });
      // The desktop may refuse to turn to another window.
      change.arm(
        createDelayPolicy({ name: 'palette-wish-change', delayMs: LONGEST_CHANGE_MS, clock }).arm(forget),
      );
      reportOutcome('palette-wish', desktop.focusWindow());
    },
    dispose() {
      giveKeysBack();
      removeEventListener('blur', onBlur);
      removeEventListener('focus', forget);
      windows.dispose();
    },
  };
}
