import type { CSSProperties, ReactNode } from 'react';
import { KitStatusDot } from '../../../platform/app-kit/status/status.tsx';
import { KitText } from '../../../platform/app-kit/text/KitText.tsx';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { Icon } from '../../../platform/ui-kit/icon/Icon.tsx';
import { ProgressRing } from '../../../platform/ui-kit/status/ProgressRing.tsx';
import { composeStyle } from '../../../platform/ui-kit/styling/composeStyle.ts';
import { text } from './messages.ts';
import type { WorkState } from './turnSettlement.ts';

export type RowDot = 'blocked' | 'unread' | null;

const sizes = { row: { ringPx: 14, glyphPx: 14 } };

export function WorkIndicator({ work, size }: { work: WorkState; size: keyof typeof sizes }) {
  const say = useTranslate();
  const { ringPx, glyphPx } = sizes[size];
  if (work === 'working') return <ProgressRing indeterminate size={ringPx} aria-label={say(text.working)} />;
  if (work === 'done') return <Icon name="check-circle" size={glyphPx} color="green" aria-hidden />;
  return <ProgressRing size={ringPx} decorative />;
}

export function StatusDot({ dot, style }: { dot: RowDot; style?: CSSProperties }) {
  const say = useTranslate();
  if (dot === null) return null;
  return dot === 'blocked' ? (
    <KitStatusDot status="needs-attention" aria-label={say(text.waitsForYou)} style={style} />
  ) : (
    <KitStatusDot status="info" aria-label={say(text.unread)} style={style} />
  );
}

export const AgentTitleTag = ({
  children,
  className,
  style,
}: {
  children: ReactNode;
  className?: string;
  style?: CSSProperties;
}) => (
  <KitText
    as="span"
    level="caption"
    weight="regular"
    {...composeStyle({ rootClass: 'tamb-agent-title-tag', className, style })}
  >
    {children}
  </KitText>
);
