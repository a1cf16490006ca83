import { createElement, type SVGProps } from 'react';
import { composeStyle, type RootStyle } from '../styling/composeStyle.ts';
import { useControlDefaults } from '../state/controlDefaults.tsx';
import type { KitColor } from '../styling/kitColor.ts';
import { useSpin } from '../buttons/useSpin.ts';
import type { IconComponent } from './createIcon.tsx';
import './icon.css';
import { type IconSize, iconGrid, iconStyle } from './iconLook.ts';
import { type IconName, type IconVariant, isDirectional, namedIcon } from './namedIcons.ts';

export interface IconProps extends Omit<SVGProps<SVGSVGElement>, 'name' | 'color'> {
  name: IconName | IconComponent;
  /** Only for an icon that is given by its name. */
  variant?: IconVariant;
  modifier?: 'spin';
  size?: IconSize;
  color?: KitColor;
  rootStyle?: RootStyle;
  /** Shown on hover, and read aloud. */
  title?: string;
}

export function Icon({
  name,
  variant,
  modifier,
  size: ownSize,
  color,
  className,
  rootStyle,
  style,
  title,
  'aria-label': label,
  'aria-hidden': isHidden,
  ...attributes
}: IconProps) {
  const defaults = useControlDefaults();
  const size = ownSize ?? defaults?.iconSize ?? 'sm';
  const spin = useSpin(modifier === 'spin');
  const glyph = typeof name === 'string' ? namedIcon(name, variant) : name;
  const isNamed = Boolean(label || title || attributes['aria-labelledby']);
  const props = {
    ...attributes,
    ...composeStyle({
      rootClass: 'ui-icon mivren-icon',
      styles: [iconStyle({ size, color }), spin.style, rootStyle],
      className,
      style,
    }),
    grid: iconGrid(size),
    title: title ?? label,
    'aria-label': label,
    'aria-hidden': isHidden ?? !isNamed,
    focusable: false,
    'data-icon-name': glyph.iconId,
    'data-size': typeof size === 'string' ? size : undefined,
    'data-color': color,
    'data-modifier': modifier,
    'data-directional': isDirectional(glyph.iconId) ? '' : undefined,
  };
  return createElement(glyph, props);
}
