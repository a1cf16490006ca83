import type { WeatherCard } from '../../../../../card-formats/weather/weather.ts';
import {
  firstDayKeyOf,
  shownHoursOf,
  showsDays,
  showsHours,
  weatherCardFocus,
} from '../../../cards/weather/shownForecast.ts';
import { cardFrameHeight, cardMeasures, cardSectionHeight } from './measures.ts';

const FOCUS_PX = 56;
const HOURS_PX = 66;
const DAYS_PX = 108;

export function weatherCardHeight({ weather }: WeatherCard): number {
  const hasHours =
    showsHours(weather) &&
    shownHoursOf(weather, weatherCardFocus(weather, firstDayKeyOf(weather))).length > 0;
  return cardFrameHeight(
    cardMeasures.headerPx,
    cardSectionHeight(FOCUS_PX),
    hasHours ? cardSectionHeight(cardMeasures.smallLinePx, HOURS_PX) : 0,
    showsDays(weather) ? DAYS_PX : 0,
  );
}
