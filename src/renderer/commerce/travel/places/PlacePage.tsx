import { useId } from 'react';
import type { CardPosition } from '../../../chat/cards/cardKind.ts';
import { hoursDetailOf, openStateOf, weekOf } from '../../../chat/cards/places/openingHours.ts';
import { YelpRating } from '../../../chat/cards/map/credits.tsx';
import { HoursLine } from '../../../chat/cards/places/HoursLine.tsx';
import { hoursTextsOf } from '../../../chat/cards/places/hoursTexts.ts';
import { DataAttribution } from '../../../chat/cards/places/photoCredits.tsx';
import { RatingBadge, usePlaceKindText } from '../../../chat/cards/places/placeParts.tsx';
import { useLinkOpener } from '../../../client/links/linkOpener.ts';
import { Button } from '../../../platform/ui-kit/buttons/Button.tsx';
import { KitText } from '../../../platform/app-kit/text/KitText.tsx';
import { useTexts, useTranslate } from '../../../platform/messages/useTranslate.ts';
import { useNowMs } from '../../../platform/timing/useNowMs.ts';
import { usePlaceDetails } from './lookups.ts';
import { text } from './messages.ts';
import {
  HoursSection,
  LocationSection,
  MoreActionsMenu,
  type ProvidedPlace,
  ReviewsSection,
  Section,
} from './pageSections.tsx';
import { PhotoCarousel } from './PhotoCarousel.tsx';
import './placePage.css';

/** All that the card knows shows at once. The backend adds a summary, more photos and reviews. */
export function PlacePage({ entry, provider, at }: ProvidedPlace & { at: CardPosition }) {
  const { place, toldAtMs } = entry;
  const { websiteUrl } = place;
  const texts = useTexts();
  const { say } = texts;
  const openLink = useLinkOpener();
  const nowMs = useNowMs();
  const hoursLineId = useId();
  const kindText = usePlaceKindText(entry);
  const { read, details } = usePlaceDetails({ ...at, placeId: place.id });
  const week = weekOf(place, nowMs, texts.locale);
  const state = openStateOf(place, week, nowMs, toldAtMs);
  const morePhotos =
    details?.photos?.filter(({ url }) => place.photos.every((known) => known.url !== url)) ?? [];

  return (
    <article className="tamb-place-page" aria-label={place.name} tabIndex={-1}>
      <PhotoCarousel photos={[...place.photos, ...morePhotos]} />
      <div className="tamb-place-page__section">
        <div className="tamb-place-page__spread">
          <KitText as="h2" level="heading2" dir="auto">
            {place.name}
          </KitText>
          <MoreActionsMenu entry={entry} provider={provider} />
        </div>
        <div className="tamb-place-page__facts">
          <Rating entry={entry} provider={provider} />
          {kindText && (
            <KitText color="secondary" dir="auto">
              {kindText}
            </KitText>
          )}
          <HoursLine
            id={hoursLineId}
            level="body1"
            state={state}
            parts={[hoursTextsOf(texts).detailText(hoursDetailOf(place, state, week, nowMs))]}
          />
        </div>
        {websiteUrl && (
          <div>
            <Button
              variant="secondary"
              leadingIcon="globe"
              title={websiteUrl}
              onClick={() => openLink(websiteUrl)}
            >
              {say(text.website)}
            </Button>
          </div>
        )}
        {details?.summary && (
          <KitText as="p" color="secondary" dir="auto">
            {details.summary}
          </KitText>
        )}
      </div>
      <HoursSection week={week} hoursLineId={hoursLineId} />
      <LocationSection entry={entry} provider={provider} />
      {place.phone && (
        <Section heading={say(text.phone)}>
          <KitText as="p">
            <bdi dir="ltr">{place.phone}</bdi>
          </KitText>
        </Section>
      )}
      {read.row({
        value: (value) =>
          value.kind === 'found' ? (
            <ReviewsSection {...value.details} />
          ) : (
            <KitText as="p" className="tamb-place-page__section" color="tertiary">
              {say(text.detailsBusy)}
            </KitText>
          ),
      })}
      <DataAttribution attributions={place.attributions} />
    </article>
  );
}

function Rating({
  entry: {
    place: { rating, ratingCount },
  },
  provider,
}: ProvidedPlace) {
  const say = useTranslate();
  if (rating === undefined) return null;
  if (provider === 'yelp') return <YelpRating rating={rating} ratingCount={ratingCount} hasLogo />;
  return (
    <span className="tamb-provider-row">
      <RatingBadge rating={rating} />
      {ratingCount ? (
        <KitText level="label" color="tertiary">
          {say(text.ratingCount, { count: ratingCount })}
        </KitText>
      ) : null}
    </span>
  );
}
