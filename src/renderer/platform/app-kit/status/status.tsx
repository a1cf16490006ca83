import { composeStyle } from '../../ui-kit/styling/composeStyle.ts';
import { KitAnimatedText } from '../text/KitAnimatedText.tsx';
import { type ElementProps, KitText } from '../text/KitText.tsx';
import './status.css';

export type KitStatus = 'working' | 'needs-attention' | 'info' | 'error' | 'offline';

type SpanProps = ElementProps<'span'>;

export interface KitStatusDotProps extends SpanProps {
  /** "info" stands for something unread. */
  status?: KitStatus;
}

/** Says something to a screen reader only when it has a title or a label. */
export function KitStatusDot({ status = 'working', className, style, ...attributes }: KitStatusDotProps) {
  const isNamed = Boolean(attributes.title || attributes['aria-label']);
  return (
    <span
      {...(isNamed ? { role: 'img' } : { 'aria-hidden': true })}
      {...attributes}
      {...composeStyle({ rootClass: 'tamb-kit-status-dot', className, style })}
      data-status={status}
    />
  );
}

const greatestCount = 99;

export interface KitUnreadBadgeProps extends Omit<SpanProps, 'children'> {
  count: number;
  size?: 'sm' | 'md';
}

export function KitUnreadBadge({ count, size = 'md', className, style, ...attributes }: KitUnreadBadgeProps) {
  return (
    <KitText
      {...attributes}
      {...composeStyle({ rootClass: 'tamb-kit-unread-badge', className, style })}
      level={size === 'sm' ? 'caption' : 'label'}
      weight="medium"
      numeric
      data-size={size}
    >
      <KitAnimatedText value={count} text={count > greatestCount ? `${greatestCount}+` : `${count}`} />
    </KitText>
  );
}

/** Marks what only developers see. */
export const KitDevBadge = ({ children, className, style, ...attributes }: SpanProps) => (
  <span {...attributes} {...composeStyle({ rootClass: 'tamb-kit-dev-badge', className, style })}>
    <KitText level="caption" weight="semibold" className="tamb-kit-dev-badge__mark">
      DEV
    </KitText>
    {children != null && <> </>}
    {children != null && <span>{children}</span>}
  </span>
);
