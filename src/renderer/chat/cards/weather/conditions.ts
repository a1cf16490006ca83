import type { MessageId } from '../../../../foundation/messages/defineMessages.ts';
import type { WeatherGlyphName } from '../images/weatherGlyphs.ts';
import { conditionText } from './messages.ts';

/** Condition codes are an open set, so they are read by the words in them. The first match holds. */
const CONDITIONS: [RegExp, byDay: WeatherGlyphName, byNight?: WeatherGlyphName][] = [
  [/thunder|storms|tropical|hurricane|^storm/i, 'storm'],
  [/sleet|hail|freezing|wintry|mixed/i, 'sleet'],
  [/snow|flurr|blizzard/i, 'snow'],
  [/drizzle/i, 'drizzle'],
  [/rain|shower/i, 'rain'],
  [/fog|haz[ey]|mist|smok|dust/i, 'fog'],
  [/wind|breez/i, 'wind'],
  [/partly|mostly.?(?:clear|sunny)/i, 'cloud-sun', 'cloud-moon'],
  [/cloud|overcast/i, 'cloud'],
  [/clear|sun|fair|hot/i, 'sun', 'moon'],
];

const NAMES: Record<WeatherGlyphName, MessageId> = {
  ...conditionText,
  'cloud-sun': conditionText.partlyCloudy,
  'cloud-moon': conditionText.partlyCloudy,
  wind: conditionText.windy,
};

/** An unknown condition gets a cloud, and no name, since that could be wrong. */
export function conditionOf(code: string, daylight: boolean): { glyph: WeatherGlyphName; name?: MessageId } {
  const [, byDay, byNight] = CONDITIONS.find(([words]) => words.test(code)) ?? [];
  if (!byDay) return { glyph: 'cloud' };
  const glyph = daylight ? byDay : (byNight ?? byDay);
  return { glyph, name: NAMES[glyph] };
}
