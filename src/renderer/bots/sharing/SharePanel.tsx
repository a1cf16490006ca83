import type { ReactNode } from 'react';
import type { ReadState } from '../../../foundation/resources/readState.ts';
import { Button } from '../../platform/ui-kit/buttons/Button.tsx';
import { KitSpinner } from '../../platform/app-kit/status/activity.tsx';
import { KitText } from '../../platform/app-kit/text/KitText.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { text } from './team-access/messages.ts';
import './sharePanel.css';

/** The frame of both popovers. It takes the focus from a control that is about to go. */
export const SharePanel = ({ isBusy = false, children }: { isBusy?: boolean; children: ReactNode }) => (
  <div className="tamb-share-panel" data-share-panel tabIndex={-1} aria-busy={isBusy || undefined}>
    {children}
  </div>
);

export const SharePanelTitle = ({ children }: { children: string }) => (
  <header className="tamb-share-panel__header">
    <KitText as="h2" weight="semibold" truncate>
      {children}
    </KitText>
  </header>
);

/** Stands in the place of a list that couldn't be read or is still loading. */
export function SharePanelStatus({
  status,
  onRetry,
}: {
  status: ReadState<unknown>['status'];
  onRetry(): void;
}) {
  const say = useTranslate();
  const words = status === 'failed' ? text.unread : text.cannotBeShared;
  return (
    <KitText as="div" level="body2" color="secondary" className="tamb-share-panel__status" role="status">
      {status === 'loading' && <KitSpinner size="sm" />}
      {say(status === 'loading' ? text.loading : words)}
      {status === 'failed' && (
        <Button size="sm" onClick={onRetry}>
          {say(text.tryAgain)}
        </Button>
      )}
    </KitText>
  );
}
