import { useMemo, useState } from 'react';
import { useLinkOpener } from '../../../client/links/linkOpener.ts';
import { useClient } from '../../../client/useClient.tsx';
import { KitText } from '../../../platform/app-kit/text/KitText.tsx';
import { useTexts, useTranslate } from '../../../platform/messages/useTranslate.ts';
import { useStore } from '../../../platform/stores/useStoreSelector.ts';
import { useNowMs } from '../../../platform/timing/useNowMs.ts';
import { Button } from '../../../platform/ui-kit/buttons/Button.tsx';
import type { ResultCardProps } from '../cardKind.ts';
import {
  firstDayKeyOf,
  shownHoursOf,
  showsDays,
  showsHours,
  todayKeyOf,
  type WeatherFocus,
  weatherCardFocus,
} from './shownForecast.ts';
import { CardFrame, CardHeader, CardLine, CardSection } from '../kit/CardFrame.tsx';
import { CardTitleControl } from '../kit/CardParts.tsx';
import { conditionOf } from './conditions.ts';
import { DailyForecast, HourlyForecastSection } from './forecasts.tsx';
import { text } from './messages.ts';
import { SwapOnChange } from './SwapOnChange.tsx';
import './weather.css';
import { type WeatherFormats, weatherFormatsOf } from './weatherFormats.ts';
import { WeatherGlyph } from './WeatherGlyph.tsx';

const UNITS = { celsius: '°C', fahrenheit: '°F' } as const;

export default function WeatherCard({ card: { weather } }: ResultCardProps<'weather'>) {
  const { say, locale } = useTexts();
  const openLink = useLinkOpener();
  const nowMs = useNowMs();
  const [dayKey, setDayKey] = useState(firstDayKeyOf(weather));
  const { uiState } = useClient();
  const temperatureScale = useStore(uiState.temperatureScale) ?? weather.temperatureScale;
  const otherScale = temperatureScale === 'celsius' ? 'fahrenheit' : 'celsius';
  const formats = useMemo(
    () => weatherFormatsOf({ ...weather, temperatureScale }, locale),
    [weather, temperatureScale, locale],
  );
  const focus = weatherCardFocus(weather, dayKey);
  const pickedDate = focus.kind === 'day' ? focus.day.date : undefined;
  return (
    <CardFrame label={say(text.label, { place: weather.locationLabel })}>
      <CardHeader
        title={weather.locationLabel}
        meta={say(text.asOf, { time: formats.moment(weather.asOfMs) })}
        trailing={
          <>
            <Button
              variant="ghost"
              size="sm"
              aria-label={say(text.showIn, { unit: UNITS[otherScale] })}
              onClick={() => uiState.setTemperatureScale(otherScale)}
            >
              {UNITS[otherScale]}
            </Button>
            <CardTitleControl
              titleLink={{
                label: say(text.source),
                tooltip: say(text.source),
                onClick: () => openLink(weather.attributionUrl),
              }}
            />
          </>
        }
      />
      <CardSection>
        <SwapOnChange isLine swapKey={pickedDate ?? ''}>
          <Conditions {...{ focus, formats }} />
        </SwapOnChange>
      </CardSection>
      {showsHours(weather) && (
        <HourlyForecastSection hours={shownHoursOf(weather, focus)} {...{ pickedDate, formats }} />
      )}
      {showsDays(weather) && (
        <DailyForecast
          days={weather.days}
          todayKey={todayKeyOf(weather, nowMs)}
          shownKey={focus.day?.date}
          formats={formats}
          onPick={setDayKey}
        />
      )}
    </CardFrame>
  );
}

function figuresOf(focus: WeatherFocus, formats: WeatherFormats) {
  if (focus.kind === 'current')
    return [
      { name: text.feelsLike, value: formats.temperature(focus.apparentC) },
      { name: text.wind, value: formats.wind(focus.windKph) },
      { name: text.humidity, value: formats.percent(focus.humidity) },
    ];
  const chance = focus.day.precipitationChance;
  return chance === undefined ? [] : [{ name: text.precipitation, value: formats.percent(chance) }];
}

function Conditions({ focus, formats }: { focus: WeatherFocus; formats: WeatherFormats }) {
  const say = useTranslate();
  const { glyph, name } = conditionOf(focus.conditionCode, focus.daylight);
  const { day } = focus;
  return (
    <div className="tamb-weather__focus">
      <WeatherGlyph glyph={glyph} size={56} />
      <span className="tamb-weather__temperature" dir="ltr">
        {formats.temperature(focus.kind === 'day' ? focus.day.highC : focus.temperatureC)}
        {formats.scaleLetter}
      </span>
      <div className="tamb-card__text">
        {focus.kind === 'day' && <CardLine>{formats.day(focus.day.date)}</CardLine>}
        <KitText weight="medium" truncate>
          {name && say(name)}
        </KitText>
        {day && (
          <CardLine>
            {say(text.highAndLow, {
              high: formats.temperature(day.highC),
              low: formats.temperature(day.lowC),
            })}
          </CardLine>
        )}
      </div>
      <dl>
        {figuresOf(focus, formats).map((figure) => (
          <div key={figure.name}>
            <KitText as="dt" level="label" color="tertiary">
              {say(figure.name)}
            </KitText>
            <KitText as="dd" level="label" numeric>
              <bdi>{figure.value}</bdi>
            </KitText>
          </div>
        ))}
      </dl>
    </div>
  );
}
