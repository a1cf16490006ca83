import { KitText } from '../../../../platform/app-kit/text/KitText.tsx';
import { LaunchedRun } from '../../../cloud-agents/LaunchedRun.tsx';
import { launchIn } from '../../../cloud-agents/launches.ts';
import type { EventViewProps } from '../../../entry-views/system-events/EventEntryRow.tsx';
import { EventLabel } from '../../../entry-views/system-events/EventLabel.tsx';

export default function CloudAgentLaunchedEvent({ entry, description }: EventViewProps) {
  const launch = launchIn(entry);
  if (!launch?.bcId) return <EventLabel description={description} />;
  // The row around this card has the small text of events.
  return (
    <KitText as="div" color="primary">
      <LaunchedRun launch={launch} />
    </KitText>
  );
}
