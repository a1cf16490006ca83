import { readingDirection } from '../../../platform/input/readingDirection.ts';
import { dateText } from '../../../platform/messages/dateTexts.ts';
import { useTexts } from '../../../platform/messages/useTranslate.ts';
import { KitVisuallyHidden } from '../../../platform/overlays/announcer.tsx';
import { arrivalTimeText, type TimedFlight } from './clockTexts.ts';
import { text } from './messages.ts';
import './travel.css';

export function FlightTimes({
  flight,
  showAirports = false,
}: {
  flight: TimedFlight;
  showAirports?: boolean;
}) {
  const { say, locale } = useTexts();
  const at = (code: string, time: string) => (showAirports ? `${code} ${time}` : time);
  const departs = at(flight.from.code, dateText(flight.departsAtMs, 'time', locale, flight.from.timeZone));
  const arrives = at(flight.to.code, arrivalTimeText(flight, locale));
  return (
    <>
      <span className="tamb-flight-times" dir={readingDirection()} aria-hidden>
        <span>{departs}</span> <span className="tamb-flight-times__arrow">→</span> <span>{arrives}</span>
      </span>
      <KitVisuallyHidden>{say(text.flightTimes, { departs, arrives })}</KitVisuallyHidden>
    </>
  );
}
