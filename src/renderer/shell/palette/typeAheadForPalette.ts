import { chordsOfPress, isSameChord } from '../../../foundation/shortcutKey.ts';
import type { BootFacts } from '../../client/transport/bootFacts.ts';
import { isComposingKey } from '../../platform/input/composingKey.ts';
import { parseHotkeys } from '../../platform/input/hotkeyText.ts';
import { typedWith } from '../typedAhead.ts';
import { PALETTE_HOTKEY, palette } from './paletteState.ts';

/**
 * Works while the shell or the palette's code is on its way, until the returned function is called. The shortcut
 * already counts, and what is typed right after it becomes the palette's query instead of landing in a composer.
 */
export function typeAheadForPalette({
  initialEnvironment,
  popoutAgentId,
}: Pick<BootFacts, 'initialEnvironment' | 'popoutAgentId'>): () => void {
  // A chat's own window has no palette.
  if (popoutAgentId !== null) return () => {};
  const chords = parseHotkeys(PALETTE_HOTKEY, initialEnvironment.platform === 'mac');
  const actionOf = (event: KeyboardEvent): (() => void) | null => {
    const pressed = chordsOfPress(event);
    if (chords.some((chord) => pressed.some((one) => isSameChord(chord, one))))
      return event.repeat ? () => {} : palette.toggle;
    const query = palette.opened.get()?.query;
    if (query === undefined) return null;
    if (event.key === 'Escape') return palette.close;
    const typed = typedWith(query, event);
    return typed === null ? null : () => palette.open(typed);
  };
  const onKeyDown = (event: KeyboardEvent) => {
    const action = isComposingKey(event) ? null : actionOf(event);
    if (!action) return;
    event.preventDefault();
    event.stopPropagation();
    action();
  };
  addEventListener('keydown', onKeyDown, { capture: true });
  return () => removeEventListener('keydown', onKeyDown, { capture: true });
}
