import { KitText } from '../../../platform/app-kit/text/KitText.tsx';
import type { IconName } from '../../../platform/ui-kit/icon/namedIcons.ts';
import { CardPicture } from '../kit/CardPicture.tsx';
import './travel.css';

/** One line; beside a note it may take two, and then the dot wraps with the detail. */
export const TravelTileMeta = ({
  meta,
  detail,
  hasNote = false,
}: {
  meta: string;
  detail?: string;
  hasNote?: boolean;
}) => (
  <KitText
    className="tamb-travel-tile-meta"
    level="label"
    color="tertiary"
    truncate={!hasNote}
    data-has-note={hasNote || undefined}
  >
    {meta}
    {detail && (hasNote ? ' ' : ' · ')}
    {detail && <span data-travel-tile-meta-detail>{hasNote ? `· ${detail}` : detail}</span>}
  </KitText>
);

export interface TravelTilePhotoProps {
  photo?: { url: string; alt: string };
  placeholderIcon: IconName;
}

/** Fills its parent, which sets the size. */
export const TravelTilePhoto = ({ photo, placeholderIcon }: TravelTilePhotoProps) => (
  <CardPicture url={photo?.url} alt={photo?.alt} icon={placeholderIcon} size="fill" />
);
