import { refuseSecondPresses } from './secondPress.ts';
import { keepUndoInPlace } from './undoInPlace.ts';
import { writeOnAfterPresses } from './writeOnAfterPresses.ts';
import { writeOnAfterReturn } from './writeOnAfterReturn.ts';

/**
 * Belongs at the start of every window, ahead of all other listeners. An event that one of these functions refuses
 * never reaches the next.
 */
export function catchStrayInput(): void {
  refuseSecondPresses();
  writeOnAfterPresses();
  writeOnAfterReturn();
  keepUndoInPlace();
}
