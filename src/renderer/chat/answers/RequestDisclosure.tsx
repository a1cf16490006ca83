import type { ReactNode } from 'react';
import { Icon } from '../../platform/ui-kit/icon/Icon.tsx';
import { useTranscriptInteractions } from '../entry-views/pieces/TranscriptInteractions.tsx';
import './request.css';

/** Background that a card keeps folded. What is approved never belongs in here. */
export function RequestDisclosure({
  entryId,
  label,
  children,
}: {
  entryId: string;
  label: string;
  children: ReactNode;
}) {
  const { holdEntry } = useTranscriptInteractions();
  return (
    <details className="tamb-settled-details">
      <summary className="tamb-settled" onClick={() => holdEntry?.(entryId, 'unless-pinned')}>
        {label}
        <Icon name="chevron-down" size="xs" className="tamb-settled__chevron" aria-hidden />
      </summary>
      <div className="tamb-settled-details__body">{children}</div>
    </details>
  );
}
