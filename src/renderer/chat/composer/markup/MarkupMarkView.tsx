import type { Ref } from 'react';
import type { Mark } from '../../../client/answers/imageMarks.ts';
import { ink, type Size, scaleRect, strokePathOf } from './marks.ts';

export interface MarkupMarkViewProps {
  mark: Mark;
  size: Size;
  inkFactor: number;
  /** The viewer's zoom. Outlines keep their width on screen whatever it is. */
  displayScale: number;
  isCommentOpen?: boolean;
  ref?: Ref<SVGPathElement & SVGRectElement>;
}

/** A pin has no shape: its badge marks it. */
export function MarkupMarkView({
  mark,
  size,
  inkFactor,
  displayScale,
  isCommentOpen,
  ref,
}: MarkupMarkViewProps) {
  if (mark.kind === 'pin') return null;
  if (mark.kind === 'stroke')
    return (
      <path
        ref={ref}
        d={strokePathOf(mark.points, size)}
        fill="none"
        stroke={mark.hue}
        strokeOpacity={ink.strokeAlpha}
        strokeLinecap="round"
        strokeLinejoin="round"
        strokeWidth={ink.strokeWidth * inkFactor}
      />
    );
  const shape = { ref, ...scaleRect(mark.rect, size), stroke: mark.hue };
  if (isCommentOpen)
    return <rect {...shape} data-image-edit-region="open" fill="none" strokeWidth={2 / displayScale} />;
  return (
    <rect
      {...shape}
      data-image-edit-region="filed"
      fill={mark.hue}
      fillOpacity={ink.fillAlpha}
      opacity={ink.regionOpacity}
      rx={2 / displayScale}
      strokeDasharray={ink.dashes.map((length) => length / displayScale).join(' ')}
      strokeWidth={1 / displayScale}
    />
  );
}
