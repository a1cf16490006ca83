import type { ComponentPropsWithRef, CSSProperties, MouseEvent, ReactNode, Ref } from 'react';
import { composeStyle } from '../../ui-kit/styling/composeStyle.ts';
import { type ElementProps, KitText } from './KitText.tsx';
import './systemEvent.css';

/** A row of the transcript that says what happened, between what was said. */
export const KitSystemEvent = ({ className, style, ...attributes }: ElementProps<'div'>) => (
  <KitText
    as="div"
    level="label"
    {...attributes}
    {...composeStyle({ rootClass: 'tamb-kit-system-event', className, style })}
  />
);

export interface KitSystemEventLabelProps extends ElementProps<'span'> {
  tone?: 'secondary' | 'tertiary';
  isTruncating?: boolean;
}

export const KitSystemEventLabel = ({
  tone = 'secondary',
  isTruncating = false,
  className,
  ...attributes
}: KitSystemEventLabelProps) => (
  <span
    {...attributes}
    {...composeStyle({ rootClass: 'tamb-kit-system-event__label', className, style: attributes.style })}
    data-tone={tone}
    data-truncate={isTruncating || undefined}
  />
);

export interface KitSystemEventChipProps {
  'aria-label'?: string;
  /** Stands before the label. */
  leading?: ReactNode;
  /** Gap between `leading` and the label, in pixels. */
  leadingGap?: number;
  title?: string;
  onClick?: () => void;
  children: ReactNode;
  ref?: Ref<HTMLElement>;
}

/** Names what an event in the transcript is about. Without a handler it is no more than a name. */
export function KitSystemEventChip({
  leading,
  leadingGap = 4,
  onClick,
  children,
  ...attributes
}: KitSystemEventChipProps) {
  const Chip = (onClick ? 'button' : 'span') as 'button';
  const style: CSSProperties = { gap: leadingGap };
  const press = (event: MouseEvent) => {
    // The row around the chip may take clicks too.
    event.stopPropagation();
    onClick?.();
  };
  return (
    <Chip
      {...(attributes as ComponentPropsWithRef<'button'>)}
      {...(onClick && { type: 'button', onClick: press })}
      className="tamb-kit-system-event__chip"
      style={style}
    >
      {leading}
      <span className="tamb-kit-system-event__name">{children}</span>
    </Chip>
  );
}
