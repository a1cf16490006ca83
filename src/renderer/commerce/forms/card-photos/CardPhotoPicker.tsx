import { useId, useRef } from 'react';
import { CARD_PHOTOS_MAX } from '../../../../contracts/host/cardPhotos.ts';
import { Button } from '../../../platform/ui-kit/buttons/Button.tsx';
import { IconButton } from '../../../platform/ui-kit/buttons/IconButton.tsx';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { ProgressRingGlyph } from '../../../platform/ui-kit/status/ProgressRing.tsx';
import './cardPhotos.css';
import { text } from './messages.ts';
import { PhotoThumbnail } from './PhotoThumbnail.tsx';
import { usePhotoChooser } from './usePhotoChooser.tsx';
import type { PhotoFill, PhotoFillStatus } from './usePhotoFill.ts';

export function CardPhotoPicker({ fill }: { fill: PhotoFill }) {
  const say = useTranslate();
  const hintId = useId();
  const { choose, input } = usePhotoChooser(fill);
  const button = useRef<HTMLButtonElement>(null);
  const { photos, status, canAct } = fill;
  /** Buttons that disappear when they are pressed would take the focus with them. */
  const keepingFocus = (act: () => void) => () => {
    button.current?.focus();
    act();
  };
  return (
    <div className="tamb-card-photos">
      <div className="tamb-card-photos__line">
        <div className="tamb-card-photos__words">
          {status.kind === 'idle' && (
            <p id={hintId}>{say(photos.length > 0 ? text.furtherHint : text.firstHint)}</p>
          )}
          <StatusLine status={status} />
        </div>
        {status.kind === 'settled' && status.canRetry && (
          <Button
            type="button"
            size="sm"
            variant="ghost"
            disabled={!canAct}
            onClick={keepingFocus(fill.retry)}
          >
            {say(text.retry)}
          </Button>
        )}
        <Button
          ref={button}
          type="button"
          size="sm"
          leadingIcon="camera"
          disabled={!canAct}
          aria-describedby={status.kind === 'idle' ? hintId : undefined}
          onClick={() => choose()}
        >
          {say(text.choose)}
        </Button>
      </div>
      {input}
      {photos.length > 0 && (
        <ul className="tamb-card-photos__list" aria-label={say(text.photos)}>
          {photos.map((photo, index) => (
            <li key={`${index} ${photo.name}`}>
              <PhotoThumbnail file={photo} alt={say(text.photo, { number: index + 1 })} />
              <IconButton
                type="button"
                // The next photo's button moves under the pointer. To a person it is the same button, so a second press
                // counts.
                data-toggles="photo"
                icon="x"
                size="xs"
                aria-label={say(text.remove, { number: index + 1 })}
                disabled={!canAct}
                onClick={keepingFocus(() => fill.remove(index))}
              />
            </li>
          ))}
        </ul>
      )}
    </div>
  );
}

function StatusLine({ status }: { status: PhotoFillStatus }) {
  const say = useTranslate();
  const limits = { maxCount: CARD_PHOTOS_MAX };
  return (
    <div role="status">
      {status.kind === 'reading' && (
        <p className="tamb-card-photos__line">
          <ProgressRingGlyph indeterminate size="xs" />
          {say(text.reading)}
        </p>
      )}
      {status.kind === 'settled' && (
        <p data-warning={status.isFilled ? undefined : ''}>{say(status.message, limits)}</p>
      )}
      {status.kind === 'settled' && status.notice && <p data-warning="">{say(status.notice, limits)}</p>}
    </div>
  );
}
