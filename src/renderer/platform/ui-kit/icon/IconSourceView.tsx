import type { ReactElement } from 'react';
import { drawShape, type IconDrawing } from './createIcon.tsx';
import type { IconSource } from './iconSource.ts';

const frame = { width: '100%', height: '100%', 'aria-hidden': true, focusable: 'false' } as const;
const drawn = new WeakMap<IconDrawing, ReactElement>();

/** Draws an icon's source as large as its place. Without colours of its own, it takes that of the text. */
export function IconSourceView({ source }: { source: IconSource }): ReactElement {
  if (source.kind === 'sprite') {
    return (
      <svg {...frame}>
        <use href={source.href} />
      </svg>
    );
  }
  const known = drawn.get(source.drawing);
  if (known) return known;
  const drawing = (
    <svg {...frame} viewBox={source.drawing.viewBox} fill="currentColor">
      {source.drawing.shapes.map(drawShape)}
    </svg>
  );
  drawn.set(source.drawing, drawing);
  return drawing;
}
