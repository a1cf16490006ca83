import { type ReactNode, useEffect, useEffectEvent, useLayoutEffect, useMemo } from 'react';
import { chordsOfPress, isSameChord } from '../../../foundation/shortcutKey.ts';
import { parseHotkeys } from '../../platform/input/hotkeyText.ts';
import { offerChords } from '../../platform/input/offeredChords.ts';
import { isKitLayerOpen } from '../../platform/overlays/openSurfaces.ts';
import { isComposingKey } from '../../platform/input/composingKey.ts';

export interface ShortcutAction {
  id: string;
  hotkey: string;
  run(): void;
  /** A selector: the key counts only inside what it finds. */
  region?: string;
  /** Whether the shortcut rests while a dialog, a menu or a popover is open. */
  yieldsToLayer?: boolean;
  isAvailable?(): boolean;
  isEnabledInContentEditable?: boolean;
  /** Whether it runs again and again while its key is held. */
  repeats?: boolean;
}

interface HotkeyActionsProps {
  actions: readonly ShortcutAction[];
  isMacPlatform: boolean;
  children: ReactNode;
}

/** The browser itself opens these by Alt and an arrow, and leaves no mark on the event. */
const OPENED_BY_ALT_ARROW = 'select, input[type="date"], input[type="time"]';

const opensControl = ({ altKey, key, target }: KeyboardEvent): boolean =>
  altKey && /^Arrow(Up|Down)$/.test(key) && target instanceof Element && target.matches(OPENED_BY_ALT_ARROW);

/** Runs the actions on their keys, unless the control that has the focus has used the key itself. */
export function HotkeyActions({ actions, isMacPlatform, children }: HotkeyActionsProps) {
  const bindings = useMemo(
    () =>
      actions.flatMap((action) =>
        parseHotkeys(action.hotkey, isMacPlatform).map((chord) => ({ chord, action })),
      ),
    [actions, isMacPlatform],
  );
  useEffect(
    () => offerChords(bindings.flatMap(({ chord, action }) => (action.region ? [] : chord))),
    [bindings],
  );
  const onKeyDown = useEffectEvent((event: KeyboardEvent) => {
    if (event.defaultPrevented || isComposingKey(event) || opensControl(event)) return;
    const bound = chordsOfPress(event)
      .flatMap((pressed) => bindings.filter(({ chord }) => isSameChord(chord, pressed)))
      .find(({ action }) => mayRun(action, event.target));
    if (!bound) return;
    event.preventDefault();
    if (!event.repeat || bound.action.repeats) bound.action.run();
  });
  // As soon as the window is seen: on a slow start, other effects come well after the prompt takes keys.
  useLayoutEffect(() => {
    const listener = (event: KeyboardEvent) => onKeyDown(event);
    addEventListener('keydown', listener);
    return () => removeEventListener('keydown', listener);
  }, []);
  return children;
}

function mayRun(action: ShortcutAction, target: EventTarget | null): boolean {
  const element = target instanceof HTMLElement ? target : null;
  if (element?.isContentEditable && !action.isEnabledInContentEditable) return false;
  if (action.region && !element?.closest(action.region)) return false;
  return !(action.yieldsToLayer && isKitLayerOpen()) && action.isAvailable?.() !== false;
}
