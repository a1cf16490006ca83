import { type CellView, createCell } from '../../../foundation/resources/cell.ts';
import type { Stop } from '../../../foundation/ports/listeners.ts';
import { chordsOfPress, isSameChord, type KeyChord, type KeyPress } from '../../../foundation/shortcutKey.ts';

const offers = new Map<symbol, readonly KeyChord[]>();
const all = createCell<readonly KeyChord[]>([], { name: 'offeredChords' });
const publish = () => all.set([...offers.values()].flat());

/** The window's shortcuts that work wherever the focus is. Frames are told of them, since they get the keys first. */
export const offeredChords: CellView<readonly KeyChord[]> = all;

/** Leaves out keys without Control, Alt or Command: those are typed where the focus is. */
export function offerChords(chords: readonly KeyChord[]): Stop {
  const id = Symbol('offer');
  offers.set(
    id,
    chords.filter(({ meta, ctrl, alt }) => meta || ctrl || alt),
  );
  publish();
  return () => {
    offers.delete(id);
    publish();
  };
}

export const isOfferedPress = (press: KeyPress): boolean =>
  chordsOfPress(press).some((pressed) => all.get().some((chord) => isSameChord(chord, pressed)));
