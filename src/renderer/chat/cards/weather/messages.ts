import { defineMessages } from '../../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  label: 'Weather in {place}',
  asOf: 'As of {time}',
  source: 'Weather data source',
  showIn: { text: 'Show in {unit}', context: 'a unit of temperature, such as °F' },
  hourly: 'Hourly forecast',
  daily: 'Daily forecast',
  today: 'Today',
  highAndLow: 'High {high} · Low {low}',
  feelsLike: 'Feels like',
  wind: { text: 'Wind', context: 'its speed' },
  humidity: 'Humidity',
  precipitation: 'Precipitation',
});

export const conditionText = defineMessages({
  sun: 'Sunny',
  moon: { text: 'Clear', context: 'the night sky' },
  partlyCloudy: 'Partly cloudy',
  cloud: 'Cloudy',
  fog: 'Fog',
  drizzle: 'Drizzle',
  rain: 'Rain',
  sleet: 'Sleet',
  snow: 'Snow',
  storm: 'Thunderstorms',
  windy: 'Windy',
});
