import { useId } from 'react';
import { type BadgeShape, globeBadgeGlyph } from '../platform/mascot/globeBadge.ts';

const SIDE = 18;

/** Shown before the name of an app that is online. */
export function PublishedAppMark({ sizePx = 20 }: { sizePx?: number }) {
  const fadeId = useId();
  return (
    <svg viewBox={`0 0 ${SIDE} ${SIDE}`} width={sizePx} height={sizePx} aria-hidden>
      {globeBadgeGlyph().map((shape, index) => (
        <Shape key={index} shape={shape} fadeId={fadeId} />
      ))}
    </svg>
  );
}

function Shape({ shape, fadeId }: { shape: BadgeShape; fadeId: string }) {
  if (shape.kind === 'rect') {
    const { x, y, width, height, radius } = shape;
    const paint =
      'fill' in shape
        ? { fill: shape.fill }
        : { fill: 'none', stroke: shape.stroke, strokeWidth: shape.strokeWidth };
    return <rect {...{ x, y, width, height }} rx={radius} {...paint} />;
  }
  const { anchor, colors } = shape.fade;
  const [x, y] = anchor;
  return (
    <>
      <linearGradient id={fadeId} gradientUnits="userSpaceOnUse" x1={x} y1={y} x2={SIDE - x} y2={SIDE - y}>
        {colors.map((color, offset) => (
          <stop key={color} offset={offset} stopColor={color} />
        ))}
      </linearGradient>
      <path d={shape.d} fillRule={shape.fillRule} fill={`url(#${fadeId})`} />
    </>
  );
}
