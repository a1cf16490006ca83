import { use } from 'react';
import type { SendMessageEntry } from '../../../../../card-formats/transcriptEntry.ts';
import { CloudAgentCardGate } from '../../../cloud-agents/CloudAgentCardGate.tsx';
import { CloudAgentLaunchCard } from '../../../cloud-agents/CloudAgentLaunchCard.tsx';
import { launchOf } from '../../../cloud-agents/launches.ts';
import { LAUNCH_CARD_PX } from '../../../cloud-agents/launchHeights.ts';
import type { CardViewProps } from '../../../entry-views/pieces/cardRoutes.tsx';
import { EntryCardFrame, EntryRowShell } from '../../../entry-views/shell/EntryRowShell.tsx';
import { useFeatureViews } from '../../../featureViews.ts';
import { ChatContentContext } from '../../../selection/ChatContentSurface.tsx';

/** A run that a Bot has started by itself. Several in a row share a card. */
export default function MivrenAgentCard({ entry }: CardViewProps<SendMessageEntry>) {
  const isCompact = use(ChatContentContext)?.isCompactCloudAgentCards ?? false;
  const { AppProposals } = useFeatureViews();
  const { bcId, title, launchedAtMs } = launchOf(entry);
  return (
    <EntryRowShell entry={entry}>
      <EntryCardFrame className="tamb-agent-launches" variant="question" timestampMs={launchedAtMs}>
        <CloudAgentCardGate pendingHeightPx={LAUNCH_CARD_PX}>
          {(kit) => <CloudAgentLaunchCard {...{ kit, bcId, launchedAtMs, isCompact }} launchTitle={title} />}
        </CloudAgentCardGate>
        <AppProposals bcId={bcId} />
      </EntryCardFrame>
    </EntryRowShell>
  );
}
