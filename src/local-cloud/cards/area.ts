import type { CloudArea, CloudParts } from '../parts.ts';
import { pictureAddressAt } from '../pictures/pictures.ts';
import { calendarScript } from './calendar.ts';
import { cardScript } from './cardScript.ts';
import { connectScript } from './connectorScript.ts';
import { checkoutLinkMethods } from './flights/checkoutLinks.ts';
import { flightAsks } from './flights/flightAsks.ts';
import { orderScript } from './orders/orderScript.ts';
import { productLookupMethods } from './productLookups.ts';
import { shoppingAndZellAsks } from './shoppingAndZellAsks.ts';
import { travelAsks } from './travel/travelAsks.ts';

export function cardArea({ clock, websiteUrl }: CloudParts): CloudArea {
  const sceneOf = (variant: string) => ({
    variant,
    nowMs: clock.now(),
    picture: pictureAddressAt(websiteUrl()),
  });
  return {
    scripts: {
      'Result cards': {
        card: cardScript(sceneOf),
        calendar: calendarScript(clock),
        connect: connectScript,
        order: orderScript(sceneOf),
      },
    },
    methods: [checkoutLinkMethods(clock), productLookupMethods(sceneOf)],
    asks: [...flightAsks(sceneOf), ...travelAsks(sceneOf), ...shoppingAndZellAsks(sceneOf)],
  };
}
