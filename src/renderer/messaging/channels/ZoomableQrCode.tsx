import { useMemo, useState } from 'react';
import { encode } from 'uqr';

const QUIET_MODULES = 4;
/** The room that the code needs above or below it to grow. */
const GROWTH_PX = 160;

function pathOf(value: string) {
  const { data, size } = encode(value, { border: 0, ecc: 'M' });
  const modules = data.flatMap((row, y) => row.flatMap((isDark, x) => (isDark ? `M${x} ${y}h1v1h-1z` : [])));
  return { d: modules.join(''), side: size + 2 * QUIET_MODULES };
}

/** Grows under the pointer, or when it is pressed, towards where the window has room. */
export function ZoomableQrCode({ value, label }: { value: string; label: string }) {
  const { d, side } = useMemo(() => pathOf(value), [value]);
  const [isZoomed, setZoomed] = useState(false);
  const [growsTo, setGrowsTo] = useState<'top' | 'bottom'>('top');
  const measure = (button: HTMLElement) =>
    setGrowsTo(button.getBoundingClientRect().top > GROWTH_PX ? 'top' : 'bottom');
  return (
    <button
      type="button"
      className="tamb-qr-code"
      data-zoomed={isZoomed || undefined}
      data-grows-to={growsTo}
      aria-pressed={isZoomed}
      onPointerMove={({ currentTarget, pointerType }) => {
        if (isZoomed || pointerType !== 'mouse') return;
        measure(currentTarget);
        setZoomed(true);
      }}
      onPointerLeave={() => setZoomed(false)}
      onFocus={({ currentTarget }) => measure(currentTarget)}
      onBlur={() => setZoomed(false)}
      onClick={({ detail }) => {
        // For a mouse, hovering has already enlarged the code.
        if (detail === 0) setZoomed(!isZoomed);
      }}
    >
      <svg
        role="img"
        aria-label={label}
        viewBox={`${-QUIET_MODULES} ${-QUIET_MODULES} ${side} ${side}`}
        shapeRendering="crispEdges"
      >
        <path d={d} fill="#000000" />
      </svg>
    </button>
  );
}
