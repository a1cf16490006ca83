import {
  type ComponentPropsWithRef,
  createElement,
  type CSSProperties,
  type ElementType,
  type ReactNode,
} from 'react';
import { composeStyle, type RootStyle } from '../styling/composeStyle.ts';
import { colorVar, type KitColor } from '../styling/kitColor.ts';
import './Text.css';
import './type.css';

interface TextLook {
  variant?: 'default' | 'mono';
  size?: 'xs' | 'sm' | 'md' | 'lg' | 'xl' | 'display';
  weight?: 'regular' | 'medium' | 'semibold' | 'bold';
  color?: KitColor;
  /** The side that gives way when there is no room; true means the end. */
  truncate?: 'start' | 'end' | boolean;
  /** Digits of one width, for figures that change or stand in columns. */
  numeric?: boolean;
  rootStyle?: RootStyle;
  className?: string;
  children?: ReactNode;
}

export type TextProps<Tag extends ElementType> = TextLook & { as?: Tag } & Omit<
    ComponentPropsWithRef<Tag>,
    keyof TextLook | 'as'
  >;

const isolated = (children: ReactNode) => ['\u2066', children, '\u2069'];

export function Text<Tag extends ElementType = 'span'>(props: TextProps<Tag>) {
  const {
    as = 'span',
    variant = 'default',
    size = 'md',
    weight = 'regular',
    color,
    truncate,
    numeric,
    rootStyle,
    className,
    style,
    children,
    ...attributes
  } = props as TextLook & { as?: ElementType; style?: CSSProperties };
  const side = truncate === true ? 'end' : truncate || undefined;
  const look = {
    ...attributes,
    ...composeStyle({
      rootClass: 'ui-text ui-type',
      styles: [color && { color: colorVar('text', color) }, rootStyle],
      className,
      style,
    }),
    'data-variant': variant,
    'data-size': size,
    'data-weight': weight,
    'data-color': color,
    'data-truncate': side,
    'data-numeric': numeric || undefined,
  };
  return createElement(as, look, ...(side === 'start' ? isolated(children) : [children]));
}
