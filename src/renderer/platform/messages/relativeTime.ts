import type { MessageValues } from '../../../foundation/messages/compiledMessage.ts';
import type { MessageId } from '../../../foundation/messages/defineMessages.ts';
import { text } from './messages.ts';

const MINUTE = 60;
const HOUR = 60 * MINUTE;
const DAY = 24 * HOUR;

/** Each from this many seconds on. */
const units = [
  { seconds: 365 * DAY, message: text.years },
  { seconds: 30 * DAY, message: text.months },
  { seconds: DAY, message: text.days },
  { seconds: HOUR, message: text.hours },
  { seconds: MINUTE, message: text.minutes },
];

/** How long ago something was, as short as a row in a list needs it. */
export function formatRelativeTime(
  say: (id: MessageId, values?: MessageValues) => string,
  timeMs: number,
  { nowMs }: { nowMs: number },
): string {
  const elapsed = Math.floor((nowMs - timeMs) / 1000);
  const unit = units.find(({ seconds }) => elapsed >= seconds);
  return unit ? say(unit.message, { count: Math.floor(elapsed / unit.seconds) }) : say(text.now);
}
