import { type ReactNode, useMemo } from 'react';
import type { CardPhoto } from '../../../../contracts/host/cardPhotos.ts';
import type { CardFields } from '../../forms/card-photos/cardPhotoFields.ts';
import { PhotoThumbnail } from '../../forms/card-photos/PhotoThumbnail.tsx';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import './cardReadSummary.css';
import { digitsOf } from './cardText.ts';
import { text } from './messages.ts';

/** The white line keeps it readable on a photo. */
export const ReadMark = () => (
  <svg className="tamb-read-mark" width={16} height={16} viewBox="0 0 16 16" aria-hidden>
    <path d="M3.5 8.500l3 3l6-6.500" />
    <path d="M3.5 8.500l3 3l6-6.500" />
  </svg>
);

/** The side of the card that has been read, while the other one is asked for. */
export function ReadSide({ photo }: { photo: Blob | CardPhoto }) {
  const say = useTranslate();
  const file = useMemo(
    () => (photo instanceof Blob ? photo : new Blob([new Uint8Array(photo.image)], { type: photo.mimeType })),
    [photo],
  );
  return (
    <span className="tamb-read-side">
      <PhotoThumbnail file={file} alt={say(text.readSide)} />
      <ReadMark />
    </span>
  );
}

interface SummaryRowProps {
  label: string;
  value: string;
  trailing?: ReactNode;
}

export const SummaryRow = ({ label, value, trailing }: SummaryRowProps) => (
  <div className="tamb-summary-row">
    <dt>{label}</dt>
    <dd>
      <bdi>{value}</bdi>
    </dd>
    {trailing}
  </div>
);

/** What is known of the card so far. The security code is never shown. */
export function CardReadSummary({ read }: { read: CardFields }) {
  const say = useTranslate();
  const { cc_number, cc_exp, cc_name } = read;
  const rows = [
    { label: say(text.number), value: cc_number && `•••• ${digitsOf(cc_number).slice(-4)}` },
    { label: say(text.expiry), value: cc_exp },
    { label: say(text.holderName), value: cc_name },
  ];
  return (
    <dl className="tamb-summary-rows">
      {rows.map(
        ({ label, value }) =>
          value && <SummaryRow key={label} label={label} value={value} trailing={<ReadMark />} />,
      )}
    </dl>
  );
}
