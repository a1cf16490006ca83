import type { ReactNode } from 'react';
import { useClient } from '../../../client/useClient.tsx';
import { useTexts } from '../../../platform/messages/useTranslate.ts';
import { useStoreSelector } from '../../../platform/stores/useStoreSelector.ts';
import { ProgressRing } from '../../../platform/ui-kit/status/ProgressRing.tsx';
import './delivery.css';
import { text } from './messages.ts';

export interface UploadProgressProps {
  nonce: string;
  onCancel?: (() => void) | undefined;
  /** Shown while no files are on their way. */
  otherwise: ReactNode;
}

/** Under a message whose files are being uploaded. Cancelling brings it back to the composer. */
export function UploadProgress({ nonce, onCancel, otherwise }: UploadProgressProps) {
  const { say, locale } = useTexts();
  const fraction = useStoreSelector(useClient().sendJournal.transferProgress, (all) => all.get(nonce));
  if (fraction === undefined) return otherwise;
  const percent = fraction.toLocaleString(locale, { style: 'percent' });
  return (
    <div className="tamb-failed-send-actions tamb-upload-progress" data-find-skip="">
      <span>
        <ProgressRing value={fraction} size={12} aria-label={say(text.uploadProgress)} />
        {say(text.uploading, { percent })}
      </span>
      {onCancel && (
        <button type="button" onClick={onCancel}>
          {say(text.cancelUpload)}
        </button>
      )}
    </div>
  );
}
