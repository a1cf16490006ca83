import { KitText } from '../../../platform/app-kit/text/KitText.tsx';
import { ratingText } from '../../../platform/messages/dateTexts.ts';
import { useTexts } from '../../../platform/messages/useTranslate.ts';
import { Icon } from '../../../platform/ui-kit/icon/Icon.tsx';
import type { IconName } from '../../../platform/ui-kit/icon/namedIcons.ts';
import { CardPicture } from '../kit/CardPicture.tsx';
import { text } from './messages.ts';
import { categoryNameOf } from './placeCategory.ts';
import type { PlaceEntry } from './placeEntry.ts';
import './places.css';

export function RatingBadge({
  rating,
  isOnPhoto = false,
}: {
  rating: number | undefined;
  isOnPhoto?: boolean;
}) {
  const { say, locale } = useTexts();
  if (rating === undefined) return null;
  const score = ratingText(rating, locale);
  return (
    <span
      className="tamb-rating-badge"
      role="img"
      aria-label={say(text.rating, { score })}
      data-on-photo={isOnPhoto || undefined}
    >
      <Icon name="star-full" size="xs" />
      {score}
    </span>
  );
}

/** Fills its parent. The placeholder also stands in for a photo that fails to load. */
export const PlacePhoto = ({
  url,
  alt,
  placeholderIcon = 'map-pin',
}: {
  url: string | undefined;
  alt?: string;
  placeholderIcon?: IconName;
}) => <CardPicture url={url} alt={alt} icon={placeholderIcon} size="fill" />;

/** What sort of place it is, and how expensive. */
export function usePlaceKindText({ place, category }: PlaceEntry): string {
  const { say } = useTexts();
  const name = categoryNameOf(category);
  return [place.categoryNames?.[0] ?? (name && say(name)), '$'.repeat(place.priceLevel ?? 0)]
    .filter(Boolean)
    .join(' · ');
}

export const SummaryLine = ({ entry: { summary }, level }: { entry: PlaceEntry; level: 'body1' | 'body2' }) =>
  summary && (
    <KitText level={level} color="tertiary" truncate>
      <bdi>{summary}</bdi>
    </KitText>
  );
