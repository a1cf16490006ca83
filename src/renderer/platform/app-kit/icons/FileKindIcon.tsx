import { type CSSProperties, useId } from 'react';
import './FileKindIcon.css';
import { type FileIconKind, type FileShape, fileDrawing } from './fileKinds.ts';

export interface FileKindIconProps {
  kind: FileIconKind;
  /** In pixels; without it, the drawing's own. */
  size?: number;
  style?: CSSProperties;
}

export function FileKindIcon({ kind, size, style }: FileKindIconProps) {
  const id = useId().replaceAll(/[^\w-]/g, '');
  const drawing = fileDrawing(kind);
  const zoom = size === undefined ? 1 : size / drawing.glyphSize;
  const box = size === undefined ? undefined : { width: size, height: size };
  return (
    <span className="tamb-file-kind-icon" data-file-kind-icon={kind} style={{ ...box, ...style }} aria-hidden>
      <span style={zoom === 1 ? undefined : { scale: String(zoom) }}>
        <svg width={drawing.size} height={drawing.size} viewBox={drawing.viewBox.join(' ')}>
          {drawing.shapes.map((shape, index) => (
            <Shape key={index} shape={shape} gradientId={`file-kind-icon-${id}-${index}`} />
          ))}
        </svg>
      </span>
    </span>
  );
}

function Shape({ shape: { d, paint, lineWidth }, gradientId }: { shape: FileShape; gradientId: string }) {
  if (lineWidth !== undefined) {
    return (
      <path
        d={d}
        fill="none"
        stroke={paint as string}
        strokeWidth={lineWidth}
        strokeLinecap="round"
        strokeLinejoin="round"
      />
    );
  }
  if (typeof paint === 'string') return <path d={d} fill={paint} />;
  return (
    <>
      <linearGradient id={gradientId} x2="0" y2="1">
        <stop style={{ stopColor: paint[0] }} />
        <stop offset="1" style={{ stopColor: paint[1] }} />
      </linearGradient>
      <path d={d} fill={`url(#${gradientId})`} />
    </>
  );
}
