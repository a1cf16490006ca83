import { KitText } from '../../../platform/app-kit/text/KitText.tsx';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import type { WeatherDay, WeatherHour } from './shownForecast.ts';
import { CardLine, CardSection } from '../kit/CardFrame.tsx';
import { conditionOf } from './conditions.ts';
import { text } from './messages.ts';
import { SwapOnChange } from './SwapOnChange.tsx';
import type { WeatherFormats } from './weatherFormats.ts';
import { WeatherGlyph } from './WeatherGlyph.tsx';

function ConditionGlyph({ conditionCode, daylight }: Pick<WeatherHour, 'conditionCode' | 'daylight'>) {
  const say = useTranslate();
  const { glyph, name } = conditionOf(conditionCode, daylight);
  return <WeatherGlyph glyph={glyph} size={24} label={name && say(name)} />;
}

interface HourlyForecastProps {
  hours: readonly WeatherHour[];
  pickedDate: string | undefined;
  formats: WeatherFormats;
}

export function HourlyForecastSection({ hours, pickedDate, formats }: HourlyForecastProps) {
  const say = useTranslate();
  if (!hours[0]) return null;
  const heading = pickedDate ? formats.day(pickedDate) : say(text.hourly);
  return (
    <CardSection>
      <SwapOnChange isLine swapKey={heading}>
        <CardLine>{heading}</CardLine>
      </SwapOnChange>
      <SwapOnChange isLine swapKey={String(hours[0].startMs)}>
        <ul className="tamb-weather__hours" aria-label={heading}>
          {hours.map(({ startMs, conditionCode, daylight, temperatureC }, index) => (
            <li key={index}>
              <KitText level="label" color="tertiary" truncate>
                {formats.hour(startMs)}
              </KitText>
              <ConditionGlyph {...{ conditionCode, daylight }} />
              <KitText weight="medium" dir="ltr" numeric>
                {formats.temperature(temperatureC)}
              </KitText>
            </li>
          ))}
        </ul>
      </SwapOnChange>
    </CardSection>
  );
}

interface DailyForecastProps {
  days: readonly WeatherDay[];
  todayKey: string;
  shownKey: string | undefined;
  formats: WeatherFormats;
  onPick(date: string): void;
}

export function DailyForecast({ days, todayKey, shownKey, formats, onPick }: DailyForecastProps) {
  const say = useTranslate();
  return (
    <div className="tamb-weather__days" role="group" aria-label={say(text.daily)}>
      {days.map(({ date, conditionCode, highC, lowC }, index) => (
        <button
          key={index}
          type="button"
          title={formats.day(date)}
          aria-pressed={date === shownKey}
          onClick={() => onPick(date)}
        >
          <KitText level="label" color="secondary" truncate>
            {date === todayKey ? say(text.today) : formats.weekday(date)}
          </KitText>
          <ConditionGlyph conditionCode={conditionCode} daylight />
          <KitText weight="medium" dir="ltr" numeric>
            {formats.temperature(highC)}
          </KitText>
          <KitText level="label" color="tertiary" dir="ltr" numeric>
            {formats.temperature(lowC)}
          </KitText>
        </button>
      ))}
    </div>
  );
}
