import { useState } from 'react';
import type { PlaceRecord } from '../../../../card-formats/places/places.ts';
import { wrapped } from '../../../../foundation/mapProjection.ts';
import { PhotoCredit, PhotoSourceLink } from '../../../chat/cards/places/photoCredits.tsx';
import { PlacePhoto } from '../../../chat/cards/places/placeParts.tsx';
import { KitRoundIconButton } from '../../../platform/app-kit/buttons/KitRoundIconButton.tsx';
import { useTexts } from '../../../platform/messages/useTranslate.ts';
import { text } from './messages.ts';

export function PhotoCarousel({ photos }: { photos: PlaceRecord['photos'] }) {
  const { say, locale } = useTexts();
  const [turns, setTurns] = useState(0);
  const index = wrapped(turns, photos.length);
  const photo = photos[index];
  if (!photo) return null;
  const hasMore = photos.length > 1;
  return (
    <div className="tamb-place-photos" role="group" aria-label={say(text.photos)}>
      <PlacePhoto
        url={photo.url}
        alt={say(text.photo, {
          number: (index + 1).toLocaleString(locale),
          count: photos.length.toLocaleString(locale),
        })}
      />
      <PhotoSourceLink photo={photo} />
      <PhotoCredit photo={photo} hasAvatars isBesideDots={hasMore} />
      {hasMore && (
        <>
          <div className="tamb-place-photos__turns" data-step>
            <KitRoundIconButton
              size="compact"
              icon="chevron-left"
              aria-label={say(text.previousPhoto)}
              onClick={() => setTurns(index - 1)}
            />
            <KitRoundIconButton
              size="compact"
              icon="chevron-right"
              aria-label={say(text.nextPhoto)}
              onClick={() => setTurns(index + 1)}
            />
          </div>
          <div className="tamb-place-photos__dots" aria-hidden>
            {photos.map((_, each) => (
              <span key={each} data-current={each === index || undefined} />
            ))}
          </div>
        </>
      )}
    </div>
  );
}
