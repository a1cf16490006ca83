import { Fragment, useState } from 'react';
import type { PlaceRecord } from '../../../../card-formats/places/places.ts';
import { KitText } from '../../../platform/app-kit/text/KitText.tsx';
import { useTexts, useTranslate } from '../../../platform/messages/useTranslate.ts';
import { ExternalLink } from './ExternalLink.tsx';
import { text } from './messages.ts';

type Photo = PlaceRecord['photos'][number];

export function Author({
  author: { name, avatarUrl, profileUrl },
  hasAvatar,
}: {
  author: Photo['authors'][number];
  hasAvatar: boolean;
}) {
  const [failedUrl, setFailedUrl] = useState<string>();
  const face = (
    <>
      {hasAvatar && avatarUrl && avatarUrl !== failedUrl && (
        <img
          className="tamb-place-avatar"
          src={avatarUrl}
          alt=""
          decoding="async"
          draggable={false}
          referrerPolicy="no-referrer"
          onError={() => setFailedUrl(avatarUrl)}
        />
      )}
      {name}
    </>
  );
  return profileUrl ? (
    <ExternalLink url={profileUrl} look="underlined">
      {face}
    </ExternalLink>
  ) : (
    face
  );
}

/** Lies on the photo, above whatever opens the place. */
export function PhotoCredit({
  photo,
  hasAvatars = false,
  isBesideDots = false,
}: {
  photo: Photo;
  hasAvatars?: boolean;
  isBesideDots?: boolean;
}) {
  if (photo.authors.length === 0) return null;
  return (
    <KitText
      className="tamb-photo-credit"
      level="caption"
      dir="auto"
      truncate
      data-beside-dots={isBesideDots || undefined}
    >
      {'© '}
      {photo.authors.map((author, index) => (
        <Fragment key={index}>
          {index > 0 && ', '}
          <Author author={author} hasAvatar={hasAvatars} />
        </Fragment>
      ))}
    </KitText>
  );
}

export function PhotoSourceLink({ photo: { mapsUrl } }: { photo: Photo }) {
  const say = useTranslate();
  return (
    mapsUrl && (
      <ExternalLink url={mapsUrl} look="chip">
        {say(text.viewOnGoogleMaps)}
      </ExternalLink>
    )
  );
}

export function DataAttribution({ attributions = [] }: { attributions: PlaceRecord['attributions'] }) {
  const { say, locale } = useTexts();
  if (attributions.length === 0) return null;
  const providers = new Intl.ListFormat(locale).format(attributions.map(({ name }) => name));
  return (
    <KitText as="p" level="caption" color="tertiary">
      {say(text.dataFrom, { providers })}
    </KitText>
  );
}
