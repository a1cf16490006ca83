import { useState } from 'react';
import type { DocumentTextState } from '../../client/library/documentText.ts';
import { KitText } from '../../platform/app-kit/text/KitText.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { useStatusText } from '../../platform/overlays/announcements.ts';
import { IconButton } from '../../platform/ui-kit/buttons/IconButton.tsx';
import { text } from './messages.ts';
import './document.css';

const words = {
  saving: text.saving,
  saved: text.saved,
  failed: text.notSaved,
  refused: text.notSaved,
} as const;

export function DocumentSaveStatus({ save, onRetry }: Pick<DocumentTextState, 'save'> & { onRetry(): void }) {
  const say = useTranslate();
  const [isFailing, setIsFailing] = useState(false);
  const isUnsaved = save === 'failed' || save === 'refused';
  const hasFailed = save === 'saving' ? isFailing : isUnsaved;
  if (hasFailed !== isFailing) setIsFailing(hasFailed);
  // The text is saved at each pause in typing, and from time to time. A screen reader says only once that this fails.
  useStatusText(hasFailed ? say(text.notSaved) : null);
  return (
    <span className="tamb-document-status">
      {save !== 'clean' && (
        <KitText level="label" color="secondary">
          {say(words[save])}
        </KitText>
      )}
      {isUnsaved && (
        <IconButton
          size="sm"
          variant="ghost"
          icon="refresh"
          aria-label={say(text.retrySave)}
          onClick={onRetry}
        />
      )}
    </span>
  );
}
