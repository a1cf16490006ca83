import { use } from 'react';
import type { CloudAgentLaunch } from '../../client/cloud-agents/codingAgentRows.ts';
import { EntryCardFrame } from '../entry-views/shell/EntryRowShell.tsx';
import { useFeatureViews } from '../featureViews.ts';
import { ChatContentContext } from '../selection/ChatContentSurface.tsx';
import { CloudAgentCardGate } from './CloudAgentCardGate.tsx';
import { CloudAgentLaunchCard } from './CloudAgentLaunchCard.tsx';
import { LAUNCH_CARD_PX } from './launchHeights.ts';

/** A run as its launch shows it in the chat, with the apps that it offers to publish. */
export function LaunchedRun({ launch: { bcId, title, launchedAtMs } }: { launch: CloudAgentLaunch }) {
  const isCompact = use(ChatContentContext)?.isCompactCloudAgentCards ?? false;
  const { AppProposals } = useFeatureViews();
  return (
    <EntryCardFrame
      className="tamb-mivren-agent-card-wrap"
      variant="question"
      role="group"
      timestampMs={launchedAtMs}
    >
      <CloudAgentCardGate pendingHeightPx={LAUNCH_CARD_PX}>
        {(kit) => <CloudAgentLaunchCard {...{ kit, bcId, launchedAtMs, isCompact }} launchTitle={title} />}
      </CloudAgentCardGate>
      <AppProposals bcId={bcId} />
    </EntryCardFrame>
  );
}
