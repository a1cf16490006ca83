import {
  type CSSProperties,
  type ReactNode,
  type Ref,
  useId,
  useImperativeHandle,
  useLayoutEffect,
  useRef,
  useState,
} from 'react';
import { canvasStyle } from './canvasStyle.ts';
import { createMascotEngine, type MascotEngine } from './engine/engine.ts';
import type { MascotOptionsInput } from './options.ts';
import './mascot.css';

export interface BotMascotProps extends Omit<MascotOptionsInput, 'id'> {
  /** Begins the ids inside the drawing. `MascotSourceView` needs it to show the same mascot. */
  id?: string;
  /** Read once, when the mascot first appears. */
  seed?: number;
  className?: string;
  style?: CSSProperties;
  children?: ReactNode;
  /** Pokes the mascot, and tells it where to look. */
  ref?: Ref<MascotEngine>;
}

/** An animated Bot. */
export function BotMascot({ id, seed, className, style, children, ref, ...rest }: BotMascotProps) {
  const ownId = `motion-${useId().replaceAll(/[^\w-]/g, '')}`;
  const options: MascotOptionsInput = { ...rest, id: id ?? ownId };
  const [engine] = useState(() => createMascotEngine(options, seed));
  const host = useRef<HTMLSpanElement>(null);
  const canvas = useRef<HTMLSpanElement>(null);

  useImperativeHandle(ref, () => engine, [engine]);
  useLayoutEffect(() => engine.attach({ host: host.current!, canvas: canvas.current! }), [engine]);
  useLayoutEffect(() => engine.update(options));

  return (
    <span
      ref={host}
      aria-hidden
      className={className ? `tamb-mascot ${className}` : 'tamb-mascot'}
      style={{ width: options.size, height: options.size, ...style }}
    >
      <span ref={canvas} className="tamb-mascot__canvas" style={canvasStyle} />
      {children}
    </span>
  );
}
