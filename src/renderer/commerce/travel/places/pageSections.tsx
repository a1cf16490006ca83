import type { ComponentProps, ReactNode } from 'react';
import type { PlaceDetails, PlaceReview } from '../../../../card-formats/places/placeDetails.ts';
import type { PlacesCard } from '../../../../card-formats/places/places.ts';
import type { Week } from '../../../chat/cards/places/openingHours.ts';
import { permitsOwnMap } from '../../../chat/cards/places/placesFacts.ts';
import { YelpLogoButton, YelpStars } from '../../../chat/cards/map/credits.tsx';
import { PlaceMiniMap } from '../../../chat/cards/map/PlaceMiniMap.tsx';
import { useTileSource } from '../../../chat/cards/map/tileSource.ts';
import { ExternalLink } from '../../../chat/cards/places/ExternalLink.tsx';
import { hoursTextsOf } from '../../../chat/cards/places/hoursTexts.ts';
import { Author } from '../../../chat/cards/places/photoCredits.tsx';
import type { PlaceEntry } from '../../../chat/cards/places/placeEntry.ts';
import { useLinkOpener } from '../../../client/links/linkOpener.ts';
import { IconButton } from '../../../platform/ui-kit/buttons/IconButton.tsx';
import { KitMenu } from '../../../platform/app-kit/floating/KitMenu.tsx';
import { KitText } from '../../../platform/app-kit/text/KitText.tsx';
import { dateText } from '../../../platform/messages/dateTexts.ts';
import { useTexts, useTranslate } from '../../../platform/messages/useTranslate.ts';
import { Icon } from '../../../platform/ui-kit/icon/Icon.tsx';
import { text } from './messages.ts';

export interface ProvidedPlace {
  entry: PlaceEntry;
  provider: PlacesCard['provider'];
}

export const Section = ({
  heading,
  trailing,
  children,
  ...attributes
}: { heading: string; trailing?: ReactNode } & ComponentProps<'section'>) => (
  <section className="tamb-place-page__section" {...attributes}>
    <div className="tamb-place-page__spread">
      <KitText as="h3" weight="semibold">
        {heading}
      </KitText>
      {trailing}
    </div>
    {children}
  </section>
);

export function HoursSection({ week, hoursLineId }: { week: Week; hoursLineId: string }) {
  const texts = useTexts();
  const { dayText, slotText } = hoursTextsOf(texts);
  if (week.days.length === 0) return null;
  return (
    <Section heading={texts.say(text.hours)} aria-describedby={hoursLineId}>
      <dl className="tamb-place-week">
        {week.days.map((day) => (
          <div key={day.key} aria-current={day.isToday ? 'date' : undefined}>
            <dt dir="auto">{dayText(day)}</dt>
            <dd>
              {day.slots.map((slot, index) => (
                <bdi key={index}>{slotText(slot)}</bdi>
              ))}
            </dd>
          </div>
        ))}
      </dl>
    </Section>
  );
}

export function LocationSection({ entry: { point, category, place }, provider }: ProvidedPlace) {
  const say = useTranslate();
  const source = useTileSource('orvo_bot_places_map');
  const map = point && source && permitsOwnMap(provider) && (
    <PlaceMiniMap point={point} category={category} source={source} />
  );
  if (!map && !place.address) return null;
  return (
    <Section heading={say(text.location)}>
      {map}
      {place.address && (
        <KitText as="p" dir="auto">
          {place.address}
        </KitText>
      )}
    </Section>
  );
}

export function ReviewsSection({ reviews = [], yelpUrl }: PlaceDetails) {
  const say = useTranslate();
  if (reviews.length === 0) return null;
  return (
    <Section
      heading={say(text.reviews)}
      trailing={<YelpLogoButton url={yelpUrl} label={say(text.moreReviews)} />}
      data-place-reviews
    >
      <ul className="tamb-place-reviews">
        {reviews.map((review) => (
          <Review key={review.id} review={review} />
        ))}
      </ul>
    </Section>
  );
}

function Review({ review: { author, rating, text: words, createdAtMs, url } }: { review: PlaceReview }) {
  const { say, locale } = useTexts();
  return (
    <li>
      <KitText weight="medium" dir="auto" truncate>
        <Author author={author} hasAvatar />
      </KitText>
      <span className="tamb-provider-row">
        {rating !== undefined && <YelpStars rating={rating} />}
        {createdAtMs !== undefined && (
          <KitText level="label" color="tertiary">
            {dateText(createdAtMs, 'date', locale)}
          </KitText>
        )}
      </span>
      <KitText as="p" color="secondary" dir="auto">
        {words}{' '}
        {url && (
          <ExternalLink url={url} look="underlined">
            {say(text.readMore)}
          </ExternalLink>
        )}
      </KitText>
    </li>
  );
}

export function MoreActionsMenu({
  entry: {
    place: { name, mapsUrl },
  },
  provider,
}: ProvidedPlace) {
  const say = useTranslate();
  const openLink = useLinkOpener();
  if (!mapsUrl) return null;
  return (
    <KitMenu.Root>
      <KitMenu.Trigger>
        <IconButton variant="ghost" icon="ellipsis" aria-label={say(text.moreActions)} />
      </KitMenu.Trigger>
      <KitMenu.Content placement="bottom-end" aria-label={name}>
        <KitMenu.Item leading={<Icon name="link-external" />} onSelect={() => openLink(mapsUrl)}>
          {say(provider === 'yelp' ? text.openInYelp : text.openInGoogleMaps)}
        </KitMenu.Item>
      </KitMenu.Content>
    </KitMenu.Root>
  );
}
