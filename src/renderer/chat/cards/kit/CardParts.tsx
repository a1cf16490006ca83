import type { ReactNode } from 'react';
import { IconButton } from '../../../platform/ui-kit/buttons/IconButton.tsx';
import { KitText } from '../../../platform/app-kit/text/KitText.tsx';
import { Tooltip } from '../../../platform/ui-kit/floating/Tooltip.tsx';
import './cardParts.css';

export interface CardStatus {
  kind: 'success' | 'warning' | 'danger' | 'muted';
  label: string;
}

/**
 * Silent: otherwise a screen reader would say it, without its card, whenever the chat comes back from behind a dialog.
 */
export function CardStatusBadge({ status, tooltip }: { status: CardStatus; tooltip?: ReactNode }) {
  const badge = (
    <span
      role="status"
      aria-live="off"
      className="tamb-card-status"
      data-kind={status.kind}
      tabIndex={tooltip ? 0 : undefined}
    >
      <span className="tamb-card-status__dot" aria-hidden />
      <KitText level="body2" weight="medium" truncate>
        {status.label}
      </KitText>
    </span>
  );
  return tooltip ? (
    <Tooltip content={tooltip} openDelay={0}>
      {badge}
    </Tooltip>
  ) : (
    badge
  );
}

interface TitleAction {
  label: string;
  tooltip: ReactNode;
  onClick(): void;
}

export interface CardTitleControlProps {
  dismiss?: TitleAction & { disabled?: boolean };
  /** Shows only without `dismiss`. */
  titleLink?: TitleAction;
}

export function CardTitleControl({ dismiss, titleLink }: CardTitleControlProps) {
  const action = dismiss ?? titleLink;
  if (!action) return null;
  return (
    <Tooltip content={action.tooltip} openDelay={0}>
      <IconButton
        icon={dismiss ? 'close' : 'link-external'}
        aria-label={action.label}
        disabled={dismiss?.disabled === true}
        onClick={() => action.onClick()}
      />
    </Tooltip>
  );
}
