export type Direction = 'ltr' | 'rtl';

/** Finds a letter of a script that runs from right to left. */
export const RIGHT_TO_LEFT_LETTER =
  /[\p{sc=Arabic}\p{sc=Hebrew}\p{sc=Syriac}\p{sc=Thaana}\p{sc=Nko}\p{sc=Adlam}]/u;

export const directionOf = (element: Element): Direction =>
  getComputedStyle(element).direction === 'rtl' ? 'rtl' : 'ltr';

/** The direction of the document. */
export const readingDirection = (): Direction => directionOf(document.documentElement);

/** Where a horizontal arrow key leads in reading order: 1 is forward. Null for other keys. */
export function directionalArrowStep(key: string, direction: Direction = readingDirection()): 1 | -1 | null {
  if (key !== 'ArrowLeft' && key !== 'ArrowRight') return null;
  return (key === 'ArrowRight') === (direction === 'ltr') ? 1 : -1;
}

/** Turns a distance on the screen into one in reading order, and back. */
export const mirrorForDirection = (distance: number, direction: Direction = readingDirection()): number =>
  direction === 'rtl' ? -distance : distance;
