import { HOST_SHORTCUT_MESSAGE, type HostChord } from '../../../foundation/frames/canvasFrame.ts';
import { hear, tell } from './talk.ts';

let chords: HostChord[] = [];

function chordsIn(value: unknown): HostChord[] {
  if (!Array.isArray(value)) return [];
  return value.flatMap((one: Partial<Record<keyof HostChord, unknown>> | null) =>
    typeof one?.key === 'string'
      ? {
          key: one.key,
          meta: one.meta === true,
          ctrl: one.ctrl === true,
          alt: one.alt === true,
          shift: one.shift === true,
        }
      : [],
  );
}

const isChord = (event: KeyboardEvent) => {
  const key = event.code
    .trim()
    .toLowerCase()
    .replace(/^(key|digit)/, '');
  return chords.some(
    (chord) =>
      chord.key === key &&
      chord.meta === event.metaKey &&
      chord.ctrl === event.ctrlKey &&
      chord.alt === event.altKey &&
      chord.shift === event.shiftKey,
  );
};

/** The page hears no key that is pressed in the canvas, so its own ones are passed on. */
export function passOnHostShortcuts(): void {
  hear('chords', (message) => {
    chords = chordsIn(message.chords);
  });
  addEventListener('keydown', (event) => {
    if (!isChord(event)) return;
    event.preventDefault();
    const { key, code, metaKey, ctrlKey, altKey, shiftKey } = event;
    tell('', { key, code, metaKey, ctrlKey, altKey, shiftKey }, HOST_SHORTCUT_MESSAGE);
  });
}
