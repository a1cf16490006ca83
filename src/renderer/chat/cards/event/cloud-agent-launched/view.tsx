import { LaunchedRun } from '../../../cloud-agents/LaunchedRun.tsx';
import { launchIn } from '../../../cloud-agents/launches.ts';
import type { EventViewProps } from '../../../entry-views/pieces/EventEntryRow.tsx';
import { EventLabel } from '../../../entry-views/system-events/EventLabel.tsx';

export default function CloudAgentLaunchedEvent({ entry, description }: EventViewProps) {
  const launch = launchIn(entry);
  return launch?.bcId ? <LaunchedRun launch={launch} /> : <EventLabel description={description} />;
}
