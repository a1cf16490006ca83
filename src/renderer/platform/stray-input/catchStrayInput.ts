import { refuseSecondPresses } from './secondPress.ts';
import { keepUndoInPlace } from './undoInPlace.ts';
import { writeOnAfterPresses } from './writeOnAfterPresses.ts';
import { writeOnAfterReturn } from './writeOnAfterReturn.ts';

/** Belongs at the start of every window, ahead of all others that listen. What one of these refuses, the next never hears of. */
export function catchStrayInput(): void {
  refuseSecondPresses();
  writeOnAfterPresses();
  writeOnAfterReturn();
  keepUndoInPlace();
}
