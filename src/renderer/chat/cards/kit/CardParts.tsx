import { type ReactNode, useId, useState } from 'react';
import { Button } from '../../../platform/ui-kit/buttons/Button.tsx';
import { IconButton } from '../../../platform/ui-kit/buttons/IconButton.tsx';
import { KitText } from '../../../platform/app-kit/text/KitText.tsx';
import { useCopiedFlag } from '../../../platform/clipboard/useCopyStatus.ts';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { Tooltip } from '../../../platform/ui-kit/floating/Tooltip.tsx';
import './cardParts.css';
import { text } from './messages.ts';

export interface CardStatus {
  kind: 'success' | 'warning' | 'danger' | 'muted';
  label: string;
}

export function CardStatusBadge({ status, tooltip }: { status: CardStatus; tooltip?: ReactNode }) {
  const badge = (
    <span
      role="status"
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

export type CardDetail =
  { kind: 'content'; content: ReactNode } | { kind?: 'text'; text: string; copyText?: string };

// LATER(commerce): the order card's details.
export function CardDetailDisclosure({ detail, label }: { detail: CardDetail; label?: string }) {
  const say = useTranslate();
  const [isOpen, setIsOpen] = useState(false);
  const id = useId();
  return (
    <div className="tamb-card-detail">
      <Button
        type="button"
        variant="ghost"
        size="sm"
        trailingIcon={isOpen ? 'chevron-up' : 'chevron-down'}
        aria-expanded={isOpen}
        aria-controls={isOpen ? id : undefined}
        onClick={() => setIsOpen(!isOpen)}
      >
        {label ?? say(text.details)}
      </Button>
      {isOpen && (
        <div id={id}>
          <CardDetailContent detail={detail} />
        </div>
      )}
    </div>
  );
}

export function CardDetailContent({ detail }: { detail: CardDetail }): ReactNode {
  if (detail.kind === 'content') return detail.content;
  return (
    <div className="tamb-card-detail__text" dir="ltr">
      <pre>{detail.text}</pre>
      <CardCopyButton text={detail.copyText ?? detail.text} />
    </div>
  );
}

export function CardCopyButton({ text: copied }: { text: string }) {
  const say = useTranslate();
  const [isCopied, copy] = useCopiedFlag();
  return (
    <IconButton
      icon={isCopied ? 'check' : 'copy'}
      aria-label={say(isCopied ? text.copied : text.copyCode)}
      onClick={() => void copy(copied)}
    />
  );
}
