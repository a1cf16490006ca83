import { createRecentlyUsed } from '../../../foundation/recentlyUsed.ts';
import { type CellView, createCell } from '../../../foundation/resources/cell.ts';
import type { DiagramRequest, DiagramResult, Trelk } from './diagramResult.ts';

export type Rendering = DiagramResult | { kind: 'loading' } | { kind: 'threw'; error: unknown };

const renderings = createRecentlyUsed<CellView<Rendering>>(100);

const keyOf = ({ code, fontFamily }: DiagramRequest) => `${fontFamily}\n${code}`;

/** Kept, so that a row that scrolls back into view has its diagram, and its height, at once. */
export const renderingOf = (
  request: DiagramRequest,
  importTrelk: () => Promise<Trelk>,
  onResult: (result: DiagramResult) => void,
): CellView<Rendering> =>
  renderings(keyOf(request), () => {
    const rendering = createCell<Rendering>({ kind: 'loading' });
    importTrelk()
      .then((trelk) => trelk.render(request))
      .then(
        (result) => {
          rendering.set(result);
          onResult(result);
        },
        (error: unknown) => rendering.set({ kind: 'threw', error }),
      );
    return rendering;
  });
