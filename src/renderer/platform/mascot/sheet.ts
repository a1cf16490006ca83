/**
 * Pictures of what a module draws, for those who design it: `node scripts/drawSheets.ts NAME` makes one image of them.
 */
export interface Sheet {
  columns: number;
  /** Side of each picture, in pixels. */
  cellSize?: number;
  cells: () => readonly SheetCell[];
}

export interface SheetCell {
  label: string;
  /** Elements of a 100 by 100 drawing, or a whole `svg` element. */
  svg: string;
}
