import type { ReactElement } from 'react';
import { drawShape, type IconDrawing } from './createIcon.tsx';
import type { IconSource } from './iconSource.ts';

const frame = { width: '100%', height: '100%', 'aria-hidden': true, focusable: 'false' } as const;
const drawn = new WeakMap<IconDrawing, ReactElement>();

export function IconSourceView({ source }: { source: IconSource }): ReactElement {
  if (source.kind === 'sprite') {
    return (
      <svg {...frame}>
        <use href={source.href} />
      </svg>
    );
  }
  const kept = drawn.get(source.drawing);
  if (kept) return kept;
  const made = (
    <svg {...frame} viewBox={source.drawing.viewBox}>
      {source.drawing.shapes.map(drawShape)}
    </svg>
  );
  drawn.set(source.drawing, made);
  return made;
}
