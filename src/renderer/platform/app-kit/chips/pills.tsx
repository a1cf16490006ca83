import type { ComponentPropsWithRef, ReactNode } from 'react';
import { composeStyle } from '../../ui-kit/styling/composeStyle.ts';
import { ControlIcon } from '../../ui-kit/icon/ControlIcon.tsx';
import type { IconName } from '../../ui-kit/icon/namedIcons.ts';
import './pills.css';

export interface ReferencePillProps extends Omit<ComponentPropsWithRef<'button'>, 'children'> {
  iconName: IconName;
  label: ReactNode;
  variantClassName?: string;
}

/** Names something in a text, and leads there. */
export const ReferencePill = ({
  iconName,
  label,
  variantClassName,
  className,
  style,
  ...attributes
}: ReferencePillProps) => (
  <button
    type="button"
    {...attributes}
    {...composeStyle({
      rootClass: 'tamb-pill',
      className: [variantClassName, className].filter(Boolean).join(' '),
      style,
    })}
  >
    <ControlIcon icon={iconName} size="prose" />
    <span>{label}</span>
  </button>
);
