import { type ComponentPropsWithRef, createElement, type CSSProperties, type ElementType } from 'react';
import { composeStyle, type RootStyle } from '../../ui-kit/styling/composeStyle.ts';
import { colorVar, type KitColor } from '../../ui-kit/styling/kitColor.ts';
import '../../ui-kit/text/type.css';
import './KitText.css';

export type KitTextLevel = 'heading2' | 'heading3' | 'body1' | 'body2' | 'label' | 'caption';

export interface KitTextLook {
  level?: KitTextLevel;
  /** Headings are semibold unless told otherwise. */
  weight?: 'regular' | 'medium' | 'semibold';
  color?: KitColor;
  truncate?: boolean;
  /** Digits of one width, for figures that change or stand in columns. */
  numeric?: boolean;
  /** The line's box ends at the capitals, so that the visible text can be centred. */
  capTrim?: boolean;
  rootStyle?: RootStyle;
}

/** The attributes of an element, but for those that a text settles by itself. */
export type ElementProps<Tag extends ElementType> = Omit<ComponentPropsWithRef<Tag>, 'color'>;

export type KitTextProps<Tag extends ElementType> = KitTextLook & { as?: Tag } & Omit<
    ComponentPropsWithRef<Tag>,
    keyof KitTextLook | 'as'
  >;

export function KitText<Tag extends ElementType = 'span'>(props: KitTextProps<Tag>) {
  const {
    as = 'span',
    level = 'body1',
    weight = level.startsWith('heading') ? 'semibold' : 'regular',
    color,
    truncate = false,
    numeric = false,
    capTrim = false,
    rootStyle,
    className,
    style,
    ...attributes
  } = props as KitTextLook & { as?: ElementType; className?: string; style?: CSSProperties };
  return createElement(as, {
    ...attributes,
    ...composeStyle({
      rootClass: 'tamb-kit-text ui-type',
      styles: [color && { color: colorVar('text', color) }, rootStyle],
      className,
      style,
    }),
    'data-level': level,
    'data-weight': weight,
    'data-color': color,
    'data-truncate': truncate || undefined,
    'data-numeric': numeric || undefined,
    'data-cap-trim': capTrim || undefined,
  });
}
