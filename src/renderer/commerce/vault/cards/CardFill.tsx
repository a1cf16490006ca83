import type { ReactNode } from 'react';
import { type CardPhoto, CARD_PHOTOS_MAX } from '../../../../contracts/host/cardPhotos.ts';
import type { MessageId } from '../../../../foundation/messages/defineMessages.ts';
import type { CardFields } from '../../forms/card-photos/cardPhotoFields.ts';
import { text as photoText } from '../../forms/card-photos/messages.ts';
import { usePhotoChooser } from '../../forms/card-photos/usePhotoChooser.tsx';
import type { PhotoFill } from '../../forms/card-photos/usePhotoFill.ts';
import { KitText } from '../../../platform/app-kit/text/KitText.tsx';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { Button } from '../../../platform/ui-kit/buttons/Button.tsx';
import { Icon } from '../../../platform/ui-kit/icon/Icon.tsx';
import { ProgressRingGlyph } from '../../../platform/ui-kit/status/ProgressRing.tsx';
import { ReadSide } from './CardReadSummary.tsx';
import { readSummaryOf } from './cardText.ts';
import type { CardWarning } from './cardWarning.ts';
import { text } from './messages.ts';

interface CardFillProps {
  fill: PhotoFill;
  /** What the last photos or the camera have filled. */
  lastRead: CardFields | undefined;
  warning: CardWarning | undefined;
  /** The photos of the camera's last read. */
  scanPhotos: readonly CardPhoto[];
  onScan(side: 'card' | 'other-side'): void;
}

/** These messages are worded for the form beside a chat, which has no camera. */
const UNREAD: ReadonlySet<MessageId> = new Set([photoText.notFound, photoText.failed]);

/** Fills the form from the card itself, by photo or camera. */
export function CardFill({ fill, lastRead, warning, scanPhotos, onScan }: CardFillProps) {
  const say = useTranslate();
  const { choose, input } = usePhotoChooser(fill);
  const act = ({ mode }: CardWarning) =>
    mode === 'scan-back' ? onScan('other-side') : choose({ replaces: mode === 'replace' });
  const { canAct } = fill;
  const readSide =
    warning && { add: fill.photos[0], 'scan-back': scanPhotos[0], replace: undefined }[warning.mode];
  return (
    <>
      <div className="tamb-card-fill">
        {readSide && <ReadSide photo={readSide} />}
        <div className="tamb-card-fill__words" role="status">
          <FillStatus fill={fill} lastRead={lastRead} />
        </div>
        <div className="tamb-card-fill__buttons">
          {warning?.mode !== 'replace' && (
            <Button
              type="button"
              size="sm"
              leadingIcon="image"
              disabled={!canAct}
              onClick={() => choose({ replaces: true })}
            >
              {say(lastRead ? text.chooseAnother : photoText.choose)}
            </Button>
          )}
          <Button
            type="button"
            size="sm"
            leadingIcon="camera"
            disabled={!canAct}
            onClick={() => onScan('card')}
          >
            {say(text.scanCamera)}
          </Button>
        </div>
      </div>
      {input}
      {warning && (
        <p className="tamb-card-warning" role="alert">
          <Icon name="exclamation-triangle" size="sm" aria-hidden />
          <span>
            {say(warning.message)}
            {' · '}
            <button type="button" disabled={!canAct} onClick={() => act(warning)}>
              {say(warning.action)}
            </button>
          </span>
        </p>
      )}
    </>
  );
}

function FillStatus({
  fill: { status, retry, canAct },
  lastRead,
}: Pick<CardFillProps, 'fill' | 'lastRead'>): ReactNode {
  const say = useTranslate();
  if (status.kind === 'reading')
    return (
      <span className="tamb-card-fill__reading">
        <ProgressRingGlyph indeterminate size="xs" />
        {say(photoText.reading)}
      </span>
    );
  if (status.kind === 'settled' && !status.isFilled)
    return (
      <>
        {say(UNREAD.has(status.message) ? text.unreadPhoto : status.message, { maxCount: CARD_PHOTOS_MAX })}
        {status.canRetry && (
          <Button type="button" size="xs" variant="ghost" disabled={!canAct} onClick={retry}>
            {say(photoText.retry)}
          </Button>
        )}
      </>
    );
  const summary = lastRead && readSummaryOf(lastRead);
  if (!summary) return say(photoText.firstHint);
  return (
    <>
      {say(text.readFromPhoto)}
      <KitText as="div" level="label" weight="medium">
        {summary}
      </KitText>
      {status.kind === 'settled' && status.notice && say(status.notice, { maxCount: CARD_PHOTOS_MAX })}
    </>
  );
}
