import type { CloudArea, CloudParts } from '../parts.ts';
import { pictureAddressAt } from '../pictures/pictures.ts';
import { calendarScript } from './calendar.ts';
import { cardScript } from './cardScript.ts';

export function cardArea({ clock, websiteUrl }: CloudParts): CloudArea {
  const card = cardScript((variant) => ({
    variant,
    nowMs: clock.now(),
    picture: pictureAddressAt(websiteUrl()),
  }));
  return { scripts: { 'Result cards': { card, calendar: calendarScript(clock) } } };
}
