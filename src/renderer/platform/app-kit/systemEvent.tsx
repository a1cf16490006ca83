import { composeStyle } from '../ui-kit/composeStyle.ts';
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
