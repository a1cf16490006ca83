import type { ComponentProps } from 'react';
import { locationOf } from '../../../../foundation/mapProjection.ts';
import { outsideAddresses } from '../../../../foundation/model/addresses/outsideAddresses.ts';
import { useClient } from '../../../client/useClient.tsx';
import { KitText } from '../../../platform/app-kit/text/KitText.tsx';
import { reportOutcome } from '../../../platform/errorReports.ts';
import { useTexts, useTranslate } from '../../../platform/messages/useTranslate.ts';
import { useResolvedTheme } from '../../../platform/theme/useResolvedTheme.ts';
import { ExternalLink } from '../places/ExternalLink.tsx';
import { googleMapsLogoOf, mapboxLogoOf, starStepOf, starsOf, yelpLogoOf } from './artwork.ts';
import { type MapView, worldPointAt } from './mapView.ts';
import { text } from './messages.ts';
import './credits.css';

const SITES = outsideAddresses.mapCredits;

export function mapFeedbackUrlOf(view: MapView, width: number, height: number): string {
  const { longitude, latitude } = locationOf(worldPointAt({ x: width / 2, y: height / 2 }, view));
  return `${SITES.mapFeedback}#/${longitude.toFixed(4)}/${latitude.toFixed(4)}/${Math.round(view.zoom)}`;
}

function LogoButton({ area, url, ...attributes }: { area: string; url: string } & ComponentProps<'button'>) {
  const { desktop } = useClient();
  return (
    <button
      {...attributes}
      type="button"
      className="tamb-provider-logo"
      onClick={() => reportOutcome(area, desktop.openExternal({ url }))}
    />
  );
}

const MapboxLogo = ({ height }: { height: number }) => (
  <img
    src={mapboxLogoOf(useResolvedTheme())}
    alt=""
    width={Math.round((height * 88) / 23)}
    height={height}
    draggable={false}
    data-mapbox-logo
  />
);

const MapboxLogoButton = () => (
  <LogoButton area="mapbox-attribution" url={SITES.mapbox} aria-label={useTranslate()(text.mapboxLogo)}>
    <MapboxLogo height={20} />
  </LogoButton>
);

function MapboxCredit() {
  const say = useTranslate();
  return (
    <KitText
      className="tamb-provider-row"
      level="caption"
      color="tertiary"
      role="img"
      aria-label={say(text.poweredByMapbox)}
      data-mapbox-credit
    >
      <span aria-hidden>{say(text.poweredBy)}</span>
      <MapboxLogo height={16} />
    </KitText>
  );
}

export function YelpLogoButton({ url = SITES.yelp, label }: { url?: string | undefined; label?: string }) {
  const say = useTranslate();
  return (
    <LogoButton area="yelp-attribution" url={url} aria-label={label ?? say(text.yelpResults)} data-yelp-logo>
      <img src={yelpLogoOf(useResolvedTheme())} alt="" width={31} height={16} draggable={false} />
    </LogoButton>
  );
}

const GoogleMapsLogo = () => (
  <img
    src={googleMapsLogoOf(useResolvedTheme())}
    alt={useTranslate()(text.googleMaps)}
    width={81}
    height={15}
    draggable={false}
    translate="no"
    data-google-maps-logo
  />
);

const CREDITS = { google: GoogleMapsLogo, mapbox: MapboxCredit, yelp: YelpLogoButton };

/** Says whose results these are. */
export function ProviderCredit({ provider }: { provider: keyof typeof CREDITS }) {
  const Credit = CREDITS[provider];
  return <Credit />;
}

export function YelpStars({ rating }: { rating: number }) {
  const { say, locale } = useTexts();
  const alt = say(text.yelpRating, { score: rating.toLocaleString(locale) });
  return <img src={starsOf(starStepOf(rating))} alt={alt} width={82} height={15} draggable={false} />;
}

export function YelpRating({
  rating,
  ratingCount = 0,
  hasLogo = false,
}: {
  rating: number;
  ratingCount?: number | undefined;
  hasLogo?: boolean;
}) {
  const { locale } = useTexts();
  return (
    <span className="tamb-provider-row" data-yelp-rating>
      <YelpStars rating={rating} />
      {ratingCount > 0 && (
        <KitText
          level="body2"
          color="secondary"
          truncate
        >{`(${ratingCount.toLocaleString(locale)})`}</KitText>
      )}
      {hasLogo && <YelpLogoButton />}
    </span>
  );
}

/** Lies on a map. Without a `feedbackUrl` the map has no tiles. */
export function ProviderAttribution({
  provider,
  feedbackUrl,
}: {
  provider: 'mapbox' | 'yelp';
  feedbackUrl: string | null;
}) {
  const say = useTranslate();
  return (
    <span className="tamb-map-credits" role="group" aria-label={say(text.credits)}>
      {provider === 'yelp' ? <YelpLogoButton /> : feedbackUrl === null && <MapboxLogoButton />}
      {feedbackUrl !== null && (
        <>
          <ExternalLink url={SITES.mapbox}>© {say(text.mapbox)}</ExternalLink>
          <ExternalLink url={SITES.openStreetMap}>© {say(text.openStreetMap)}</ExternalLink>
          <ExternalLink url={feedbackUrl}>{say(text.improve)}</ExternalLink>
        </>
      )}
    </span>
  );
}
