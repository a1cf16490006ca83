import { KitSystemEventLabel } from '../../../platform/app-kit/text/systemEvent.tsx';
import { useTexts } from '../../../platform/messages/useTranslate.ts';
import { runStatusPresentation } from '../../transcript/runStatus.tsx';
import { EventLabel } from './EventLabel.tsx';
import type { EventStatus } from './eventStatus.ts';
import { type SystemEvent, systemEventTextOf } from './systemEventText.ts';

/** The text of an event, and the current status of what it tells of. */
export function EventStatusRow({ event, status }: { event: SystemEvent; status: EventStatus | null }) {
  const texts = useTexts();
  return (
    <>
      <EventLabel description={systemEventTextOf(texts, event)} />
      {status && (
        <KitSystemEventLabel tone="tertiary" data-event-status={status}>
          <span aria-hidden>· </span>
          {texts.say(runStatusPresentation(status).label)}
        </KitSystemEventLabel>
      )}
    </>
  );
}
