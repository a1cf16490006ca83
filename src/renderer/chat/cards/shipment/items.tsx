import { useState } from 'react';
import type { ShipmentCard } from '../../../../card-formats/shipments/shipment.ts';
import { KitText } from '../../../platform/app-kit/text/KitText.tsx';
import { useTexts } from '../../../platform/messages/useTranslate.ts';
import { itemImagesOf } from './shipmentFacts.ts';
import { text } from './messages.ts';

const THUMBNAIL_LIMIT = 4;

type ItemsProps = Pick<ShipmentCard, 'items'>;

export function ItemThumbnails({ items }: ItemsProps) {
  const { locale } = useTexts();
  const images = itemImagesOf(items);
  if (images.length === 0) return null;
  return (
    <span className="tamb-shipment__thumbnails" aria-hidden>
      {images.slice(0, THUMBNAIL_LIMIT).map((src, index) => (
        <ItemThumbnail key={`${index}:${src}`} src={src} />
      ))}
      {images.length > THUMBNAIL_LIMIT && (
        <KitText level="label" color="tertiary" numeric>
          +{(images.length - THUMBNAIL_LIMIT).toLocaleString(locale)}
        </KitText>
      )}
    </span>
  );
}

function ItemThumbnail({ src }: { src: string }) {
  const [hasFailed, setHasFailed] = useState(false);
  if (hasFailed) return null;
  return (
    <img src={src} alt="" draggable={false} referrerPolicy="no-referrer" onError={() => setHasFailed(true)} />
  );
}

export function ShipmentItemsLine({ items: [first, ...others] }: ItemsProps) {
  const { say, locale } = useTexts();
  if (!first) return null;
  const { title, quantity = 1 } = first;
  const label =
    quantity > 1 ? say(text.itemTimes, { quantity: quantity.toLocaleString(locale), title }) : title;
  const more = others.length.toLocaleString(locale);
  return (
    <KitText className="tamb-shipment__item-names" color="secondary" dir="auto">
      {others.length > 0 ? say(text.itemsAndMore, { label, more }) : label}
    </KitText>
  );
}
