import { Progress } from '@base-ui/react/progress';
import type { ComponentPropsWithRef, CSSProperties } from 'react';
import { clamp } from '../../../../foundation/clamp.ts';
import { composeStyle } from '../styling/composeStyle.ts';

type PrimitiveProps = ComponentPropsWithRef<typeof Progress.Root>;

export interface ProgressBoxProps
  extends Omit<PrimitiveProps, 'value' | 'min' | 'max' | 'className' | 'style' | 'render'> {
  /** A neighbouring text says what is going on, so a screen reader hears nothing of this. */
  decorative?: boolean;
  className?: string;
  style?: CSSProperties;
}

export const clampFraction = (value: number): number => clamp(value, 0, 1);

/** The box that a progress drawing stands in. A value of null means that nobody knows how far it is. */
export function ProgressBox(
  props: ProgressBoxProps & { kind: string; value: number | null; boxStyle?: CSSProperties },
) {
  const { kind, value, boxStyle, decorative = false, className, style, ...rest } = props;
  const root = composeStyle({ rootClass: `ui-progress ${kind}`, styles: boxStyle, className, style });
  if (decorative) return <span {...withoutPrimitiveProps(rest)} {...root} aria-hidden />;
  return (
    <Progress.Root
      {...rest}
      {...root}
      render={<span />}
      value={value === null ? null : Math.round(clampFraction(value) * 100)}
      aria-busy={value === null || undefined}
    />
  );
}

const primitiveProps = new Set(['format', 'getAriaValueText', 'locale']);

const withoutPrimitiveProps = (props: object) =>
  Object.fromEntries(Object.entries(props).filter(([name]) => !primitiveProps.has(name)));
