import type { ReactNode } from 'react';
import { KitSpinner } from '../../platform/app-kit/status/activity.tsx';
import { KitText } from '../../platform/app-kit/text/KitText.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { Button } from '../../platform/ui-kit/buttons/Button.tsx';
import { DetailSection } from '../plugin-detail/frame.tsx';
import { text as detailText } from '../plugin-detail/messages.ts';
import { text } from './messages.ts';

const pills = {
  connected: { label: text.connected, color: 'green' },
  'set-up': { label: text.setUp, color: 'secondary' },
  'not-available': { label: text.notAvailable, color: 'tertiary' },
} as const;

export function MacStatusPill({ status }: { status: keyof typeof pills }) {
  const say = useTranslate();
  const { label, color } = pills[status];
  return (
    <KitText role="status" level="label" color={color}>
      {say(label)}
    </KitText>
  );
}

export const LoadingControl = () => <KitSpinner size="sm" aria-hidden />;

export const RetryControl = ({ onRetry }: { onRetry(): void }) => (
  <Button size="sm" onClick={onRetry}>
    {useTranslate()(detailText.retry)}
  </Button>
);

interface MacDetailSectionProps {
  label: string;
  /** Rows. */
  children: ReactNode;
  footnote?: ReactNode;
}

export const MacDetailSection = ({ label, children, footnote }: MacDetailSectionProps) => (
  <DetailSection title={label}>
    <div className="tamb-settings-section__card">{children}</div>
    {footnote && (
      <KitText as="p" level="caption" color="tertiary">
        {footnote}
      </KitText>
    )}
  </DetailSection>
);
