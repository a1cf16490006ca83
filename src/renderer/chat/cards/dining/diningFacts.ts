import type { DiningCard, DiningOutcome, Restaurant } from '../../../../card-formats/dining/dining.ts';

export type DiningAction = 'join_waitlist' | 'open_yelp' | 'finish_on_yelp';
export type DiningSlot = Restaurant['slots'][number];

/** Holds no texts, so that the height estimate can use it too. */
export type DiningNoticeFacts = DiningOutcome | { kind: 'no_times'; time: string };

export interface DiningItemView {
  restaurant: Restaurant;
  times: DiningSlot[];
  /** A time then leads to the restaurant's page, and asks the Bot nothing. */
  timesOpenYelp: boolean;
  notice: DiningNoticeFacts | undefined;
  action: DiningAction | undefined;
}

const ACTION_AFTER = {
  reserved: 'open_yelp',
  waitlisted: undefined,
  card_required: 'finish_on_yelp',
} as const;

function actionOf({ outcome, bookable, waitlist, slots }: Restaurant, booksThroughBot: boolean) {
  if (outcome) return ACTION_AFTER[outcome.kind];
  if (!bookable) return 'open_yelp';
  if (waitlist?.state === 'open') return booksThroughBot ? 'join_waitlist' : 'open_yelp';
  return slots.length > 0 ? undefined : 'open_yelp';
}

export const slotKeyOf = ({ date, time }: DiningSlot): string => `${date}T${time}`;

export function diningItemView(
  restaurant: Restaurant,
  { time }: Pick<DiningCard, 'time'>,
  booksThroughBot: boolean,
): DiningItemView {
  const { outcome, bookable, waitlist, slots } = restaurant;
  const hasNoTimes = bookable && slots.length === 0 && !waitlist;
  return {
    restaurant,
    times: outcome ? [] : [...new Map(slots.map((slot) => [slotKeyOf(slot), slot])).values()],
    timesOpenYelp: !bookable || !booksThroughBot,
    notice: outcome ?? (hasNoTimes ? { kind: 'no_times', time } : undefined),
    action: actionOf(restaurant, booksThroughBot),
  };
}

/** After a reservation, the link leads to its confirmation. */
export function diningLinkOf({ outcome, url }: Restaurant): string {
  if (outcome?.kind === 'card_required') return outcome.reserveUrl;
  return (outcome?.kind === 'reserved' && outcome.confirmationUrl) || url;
}
