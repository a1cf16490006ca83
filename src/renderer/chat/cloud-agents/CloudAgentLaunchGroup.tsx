import type { TranscriptEntry } from '../../../card-formats/transcriptEntry.ts';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { EntryCardFrame } from '../entry-views/shell/EntryRowShell.tsx';
import { useFeatureViews } from '../featureViews.ts';
import { entryTimestampOf } from '../rows/entryTraits.ts';
import { CloudAgentCardGate } from './CloudAgentCardGate.tsx';
import { CloudAgentLaunchCard } from './CloudAgentLaunchCard.tsx';
import { launchGroupHeight } from './launchHeights.ts';
import { launchIn } from './launches.ts';
import { text } from './messages.ts';

/** The runs that a Bot has started one after the other. */
export function CloudAgentLaunchGroup({ entries }: { entries: readonly TranscriptEntry[] }) {
  const say = useTranslate();
  const { AppProposals } = useFeatureViews();
  const [first] = entries;
  const launches = entries.flatMap((entry) => launchIn(entry) ?? []);
  return (
    <EntryCardFrame
      className="tamb-agent-launches"
      variant="question"
      role="group"
      timestampMs={first ? entryTimestampOf(first) : null}
    >
      <CloudAgentCardGate pendingHeightPx={launchGroupHeight(entries.length)}>
        {(kit) => (
          <kit.CloudAgentListCard title={say(text.agentCount, { count: launches.length })}>
            {launches.map(({ bcId, title, launchedAtMs }, index) => (
              <CloudAgentLaunchCard
                key={`${bcId}:${index}`}
                {...{ kit, bcId, launchedAtMs }}
                launchTitle={title}
                frame="row"
                isCompact
              />
            ))}
          </kit.CloudAgentListCard>
        )}
      </CloudAgentCardGate>
      {[...new Set(launches.map(({ bcId }) => bcId))].map((bcId) => (
        <AppProposals key={bcId} bcId={bcId} />
      ))}
    </EntryCardFrame>
  );
}
