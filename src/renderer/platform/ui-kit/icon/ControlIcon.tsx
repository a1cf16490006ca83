import type { ReactElement } from 'react';
import { composeStyle, type RootStyle } from '../styling/composeStyle.ts';
import { useControlDefaults } from '../state/controlDefaults.tsx';
import type { IconComponent } from './createIcon.tsx';
import { Icon } from './Icon.tsx';
import { type IconSize, iconStyle } from './iconLook.ts';
import type { IconName, IconVariant } from './namedIcons.ts';

/** What a control takes as its icon: a name, an icon, or a picture of the caller's own. */
export type IconLike = IconName | IconComponent | ReactElement;

interface ControlIconProps {
  icon: IconLike;
  variant?: IconVariant | undefined;
  size?: IconSize | undefined;
  rootStyle?: RootStyle | undefined;
}

/** The icon inside a control. It says nothing to a screen reader, since the control has a name. */
export function ControlIcon({ icon, variant, size, rootStyle }: ControlIconProps) {
  const defaults = useControlDefaults();
  if (typeof icon === 'string' || typeof icon === 'function') {
    return <Icon name={icon} variant={variant} size={size} rootStyle={rootStyle} aria-hidden />;
  }
  const look = composeStyle({
    rootClass: 'ui-icon-frame',
    styles: [iconStyle({ size: size ?? defaults?.iconSize ?? 'sm' }), rootStyle],
  });
  return (
    <span {...look} aria-hidden>
      {icon}
    </span>
  );
}
