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
  ...attributes
}: ReferencePillProps) => (
  <Pill
    {...attributes}
    className={[variantClassName, className].filter(Boolean).join(' ')}
    mark={<ControlIcon icon={iconName} size="prose" />}
  >
    {label}
  </Pill>
);

export interface KitLinkChipProps extends Omit<PillProps, 'onClick'> {
  onActivate: () => void;
}

/** A link in a text whose target has a mark of its own. */
export const KitLinkChip = ({ onActivate, ...props }: KitLinkChipProps) => (
  <Pill {...props} onClick={onActivate} />
);

interface PillProps extends ComponentPropsWithRef<'button'> {
  mark: ReactNode;
}

const Pill = ({ mark, className, style, children, ...attributes }: PillProps) => (
  <button type="button" {...attributes} {...composeStyle({ rootClass: 'tamb-pill', className, style })}>
    {mark}
    <span>{children}</span>
  </button>
);
