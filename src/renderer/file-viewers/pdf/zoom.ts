import { clamp } from '../../../foundation/clamp.ts';
import { type CellView, createCell } from '../../../foundation/resources/cell.ts';

const STEPS = [0.25, 0.33, 0.5, 0.67, 0.75, 0.9, 1, 1.1, 1.25, 1.5, 1.75, 2, 2.5, 3, 4];

/** How large pages are drawn; 1 is the size of the paper. */
export interface PdfZoom {
  /** Null until the size of the view is known. */
  factor: CellView<number | null>;
  /** Makes the first page fit the view, unless the user has already chosen a zoom. */
  fit(factor: number): void;
  step(direction: 1 | -1): void;
  scale(by: number): void;
}

export function createPdfZoom(): PdfZoom {
  const factor = createCell<number | null>(null, { name: 'pdf-zoom' });
  const set = (next: number) => factor.set(clamp(next, STEPS[0]!, STEPS.at(-1)!));
  const now = () => factor.get() ?? 1;
  let isChosen = false;
  const choose = (next: number) => {
    isChosen = true;
    set(next);
  };
  return {
    factor,
    fit: (fitted) => !isChosen && set(Math.min(1, fitted)),
    step(direction) {
      const beyond = (step: number) => (direction > 0 ? step > now() + 0.01 : step < now() - 0.01);
      const next = direction > 0 ? STEPS.find(beyond) : STEPS.findLast(beyond);
      if (next !== undefined) choose(next);
    },
    scale: (by) => choose(now() * by),
  };
}
