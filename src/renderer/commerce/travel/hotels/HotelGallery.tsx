import type { Hotel } from '../../../../card-formats/hotels/hotels.ts';
import { CardPicture } from '../../../chat/cards/kit/CardPicture.tsx';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { Icon } from '../../../platform/ui-kit/icon/Icon.tsx';
import { text } from './messages.ts';

const MOST_SIDE_PHOTOS = 2;

export function HotelGallery({ hotel: { photos, name } }: { hotel: Hotel }) {
  const say = useTranslate();
  const [main, ...others] = photos;
  return (
    <div className="tamb-hotel-gallery" data-hotel-gallery={photos.length}>
      <CardPicture url={main} alt={name} icon="building" size="fill" />
      {others.slice(0, MOST_SIDE_PHOTOS).map((url) => (
        <CardPicture key={url} url={url} icon="building" size="fill" />
      ))}
      {photos.length > 1 && (
        <span className="tamb-hotel-gallery__count">
          <Icon name="image" size="sm" aria-hidden />
          {say(text.photoCount, { count: photos.length })}
        </span>
      )}
    </div>
  );
}
