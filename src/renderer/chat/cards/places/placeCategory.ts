import type { PlaceRecord } from '../../../../card-formats/places/places.ts';
import type { MessageId } from '../../../../foundation/messages/defineMessages.ts';
import { isKeyOf } from '../../../../foundation/validate/records.ts';
import type { PinLook } from '../map/pins.tsx';
import { text } from './messages.ts';

export type PlaceCategory = NonNullable<PlaceRecord['category']>;

const KINDS: Record<PlaceCategory['kind'], PinLook & { name?: MessageId }> = {
  outdoors: { name: text.outdoors, icon: 'tree', hue: 'green' },
  food: { name: text.food, icon: 'utensils', hue: 'orange' },
  sweets: { name: text.sweets, icon: 'coffee', hue: 'magenta' },
  arts: { name: text.arts, icon: 'palette', hue: 'purple' },
  landmark: { name: text.landmark, icon: 'landmark', hue: 'cyan' },
  shopping: { name: text.shopping, icon: 'shopping-basket', hue: 'blue' },
  nightlife: { name: text.nightlife, icon: 'martini', hue: 'red' },
  other: { icon: 'map-pin', hue: 'blue' },
};

const TYPES = {
  park: { name: text.park, kind: 'outdoors' },
  cafe: { name: text.cafe, kind: 'sweets' },
  coffee_shop: { name: text.cafe, kind: 'sweets' },
  bakery: { name: text.bakery, kind: 'sweets' },
  bar: { name: text.bar, kind: 'nightlife' },
  museum: { name: text.museum, kind: 'arts' },
  art_gallery: { name: text.gallery, kind: 'arts' },
  movie_theater: { name: text.cinema, kind: 'arts' },
  ice_cream_shop: { name: text.iceCream, kind: 'sweets' },
} as const;

/** A place that comes without a category gets one from its types. */
export function categoryOf({ category, primaryType, types = [] }: PlaceRecord): PlaceCategory {
  const type = [primaryType, ...types].find((each) => isKeyOf(TYPES, each));
  return category ?? (isKeyOf(TYPES, type) ? { kind: TYPES[type].kind, type } : { kind: 'other' });
}

export const categoryNameOf = ({ kind, type }: PlaceCategory): MessageId | undefined =>
  isKeyOf(TYPES, type) ? TYPES[type].name : KINDS[kind].name;

export const pinLookOf = ({ kind }: PlaceCategory): PinLook => ({
  icon: KINDS[kind].icon,
  hue: KINDS[kind].hue,
});
