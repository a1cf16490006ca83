import { useEffectEvent, useLayoutEffect } from 'react';
import { chordsOfPress, isSameChord } from '../../../foundation/shortcutKey.ts';
import { useClient } from '../../client/useClient.tsx';
import { parseHotkeys } from '../../platform/input/hotkeyText.ts';
import { typedWith } from '../typedAhead.ts';
import { PALETTE_HOTKEY, palette } from './paletteState.ts';
import { isComposingKey } from '../../platform/input/composingKey.ts';

/**
 * Stands in while the shell or the palette's code is on its way. The shortcut counts all the same, and what is typed
 * right after it becomes the palette's query, and lands in no composer.
 */
export function PaletteTypeAhead() {
  const isMac = useClient().desktop.initialEnvironment.platform === 'mac';
  const actionOf = (event: KeyboardEvent): (() => void) | null => {
    const pressed = chordsOfPress(event);
    if (parseHotkeys(PALETTE_HOTKEY, isMac).some((chord) => pressed.some((one) => isSameChord(chord, one))))
      return event.repeat ? () => {} : palette.toggle;
    const query = palette.opened.get()?.query;
    if (query === undefined) return null;
    if (event.key === 'Escape') return palette.close;
    const typed = typedWith(query, event);
    return typed === null ? null : () => palette.open(typed);
  };
  const onKeyDown = useEffectEvent((event: KeyboardEvent) => {
    const action = isComposingKey(event) ? null : actionOf(event);
    if (!action) return;
    event.preventDefault();
    event.stopPropagation();
    action();
  });
  // Before the next key, which may be a quick typist's.
  useLayoutEffect(() => {
    const listener = (event: KeyboardEvent) => onKeyDown(event);
    addEventListener('keydown', listener, { capture: true });
    return () => removeEventListener('keydown', listener, { capture: true });
  }, []);
  return null;
}
