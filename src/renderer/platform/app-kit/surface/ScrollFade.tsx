import type { ComponentPropsWithRef } from 'react';
import { composeStyle } from '../../ui-kit/styling/composeStyle.ts';
import './ScrollFade.css';

export interface ScrollFadeProps extends Omit<ComponentPropsWithRef<'div'>, 'children'> {
  edge?: 'top' | 'bottom';
}

/** Lies over an edge of a scrolling area, where its content goes on. Its parent places it. */
export const ScrollFade = ({ edge = 'top', className, style, ...attributes }: ScrollFadeProps) => (
  <div
    {...attributes}
    {...composeStyle({ rootClass: 'tamb-kit-scroll-fade', className, style })}
    aria-hidden
    data-edge={edge}
  />
);
