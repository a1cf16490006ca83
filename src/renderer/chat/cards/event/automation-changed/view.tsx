import type { EventViewProps } from '../../../entry-views/system-events/EventEntryRow.tsx';
import { RoutineEventWords } from '../../../entry-views/system-events/RoutineEventRows.tsx';
import { collectAutomationChanges } from '../../../rows/automationChanges.ts';

export default function RoutineEvent({ entry, fallback }: EventViewProps) {
  const [outcome] = collectAutomationChanges([entry]);
  return outcome ? <RoutineEventWords {...outcome} /> : fallback;
}
