import type { ReactNode } from 'react';
import { StatusBadge } from '../../ui-kit/status/StatusBadge.tsx';
import type { Tone } from '../../ui-kit/styling/tone.ts';
import { type ElementProps, KitText } from '../text/KitText.tsx';
import './KitStatusChip.css';
import { type KitStatus, KitStatusDot } from './status.tsx';

const tones: Readonly<Record<KitStatus, Tone | undefined>> = {
  working: 'green',
  'needs-attention': 'yellow',
  info: 'accent',
  error: 'red',
  offline: undefined,
};

export interface KitStatusChipProps extends ElementProps<'span'> {
  kind: KitStatus;
  isDotted?: boolean;
  /** Without a fill, for places that have one. */
  isPlain?: boolean;
  leading?: ReactNode;
}

/** A status in words. Screen readers hear its changes. */
export const KitStatusChip = ({
  kind,
  isDotted = false,
  isPlain = false,
  leading,
  className = '',
  children,
  ...attributes
}: KitStatusChipProps) => (
  <StatusBadge
    role="status"
    {...attributes}
    className={`tamb-kit-status-chip ${className}`}
    tone={isPlain ? undefined : tones[kind]}
    data-kind={kind}
    data-plain={isPlain || undefined}
  >
    {isDotted && <KitStatusDot status={kind} />}
    {leading}
    <KitText level={isPlain ? 'label' : 'body2'} weight="medium">
      {children}
    </KitText>
  </StatusBadge>
);
