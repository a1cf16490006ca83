import { defineMessages } from '../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  now: { text: 'now', context: 'a moment ago' },
  ago: { text: '{time} ago', context: 'The time is short: "5m"' },
  seconds: { text: '{count}s', context: 'seconds ago' },
  minutes: { text: '{count}m', context: 'minutes ago' },
  hours: { text: '{count}h', context: 'hours ago' },
  days: { text: '{count}d', context: 'days ago' },
  months: { text: '{count}mo', context: 'months ago' },
  years: { text: '{count}y', context: 'years ago' },
  durationHours: '{hours} h',
  durationMinutes: '{minutes} min',
  durationHoursAndMinutes: '{hours} h {minutes} min',
  durationSeconds: '{seconds} s',
  durationMinutesAndSeconds: '{minutes} min {seconds} s',
});
