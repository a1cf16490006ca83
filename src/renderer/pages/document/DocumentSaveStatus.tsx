import { useState } from 'react';
import { KitText } from '../../platform/app-kit/text/KitText.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { useStatusText } from '../../platform/overlays/announcements.ts';
import { IconButton } from '../../platform/ui-kit/buttons/IconButton.tsx';
import { text } from './messages.ts';
import type { DocumentSaveState } from './useDocumentSave.ts';
import './document.css';

const words = { saving: text.saving, saved: text.saved, error: text.notSaved } as const;

export function DocumentSaveStatus({ save, onRetry }: { save: DocumentSaveState; onRetry(): void }) {
  const say = useTranslate();
  const [isFailing, setIsFailing] = useState(false);
  const hasFailed = save.kind === 'saving' ? isFailing : save.kind === 'error';
  if (hasFailed !== isFailing) setIsFailing(hasFailed);
  // Each pause in typing saves, and so does time. Whoever listens to what they write hears once that it fails.
  useStatusText(hasFailed ? say(text.notSaved) : null);
  return (
    <span className="tamb-document-status">
      {save.kind !== 'clean' && (
        <KitText level="label" color="secondary">
          {say(words[save.kind])}
        </KitText>
      )}
      {save.kind === 'error' && (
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
