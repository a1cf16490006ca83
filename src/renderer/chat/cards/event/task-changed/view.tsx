import { EventStatusRow } from '../../../entry-views/system-events/EventStatusRow.tsx';
import type { EventViewProps } from '../../../entry-views/system-events/EventEntryRow.tsx';
import { useEventStatus } from '../../../entry-views/system-events/eventStatus.ts';

export default function TaskEvent({ entry: { event }, agentId }: EventViewProps) {
  return <EventStatusRow event={event} status={useEventStatus(event, agentId)} />;
}
