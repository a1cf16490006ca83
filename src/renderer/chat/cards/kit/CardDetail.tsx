import { type ReactNode, useId, useState } from 'react';
import { useCopiedFlag } from '../../../platform/clipboard/useCopyStatus.ts';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { Button } from '../../../platform/ui-kit/buttons/Button.tsx';
import { IconButton } from '../../../platform/ui-kit/buttons/IconButton.tsx';
import './cardActions.css';
import { text } from './messages.ts';

export type CardDetail =
  { kind: 'content'; content: ReactNode } | { kind?: 'text'; text: string; copyText?: string };

/** Unfolds the exact content that a card is about. */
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
