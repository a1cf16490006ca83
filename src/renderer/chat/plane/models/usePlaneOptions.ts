import { useMemo } from 'react';
import { useFeatureGate } from '../../../client/experiments/featureGates.ts';
import type { TranscriptSnapshot } from '../../../client/transcript/snapshot.ts';
import { useTexts } from '../../../platform/messages/useTranslate.ts';
import type { FoldOptions } from '../../rows/foldOptions.ts';
import { useToday } from '../../rows/useToday.ts';

interface PlaneFacts
  extends Pick<TranscriptSnapshot, 'cloudAgentPeerIds' | 'cloudAgentCards' | 'windowEdge'> {
  unreadBoundaryAt: number | null;
  isTimestampOrdered: boolean;
  rendersPageWidgets: boolean;
  viewerAuthId: string | undefined;
  personIds: ReadonlySet<string>;
}

/** The options of the fold. */
export function usePlaneOptions(facts: PlaneFacts): FoldOptions {
  const { cloudAgentPeerIds, cloudAgentCards, windowEdge, unreadBoundaryAt } = facts;
  const { isTimestampOrdered, rendersPageWidgets, viewerAuthId, personIds } = facts;
  const translate = useTexts();
  const today = useToday();
  const rendersMcpApps = useFeatureGate('tamb_mcp_apps');
  const hasGroupChats = useFeatureGate('orvo_bot_group_chats');
  const groupViewerId =
    viewerAuthId && personIds.size > (personIds.has(viewerAuthId) ? 1 : 0) ? viewerAuthId : null;
  const { precedingTimestampMs, unreadAnchor: taken } = windowEdge;
  const unreadAnchor = taken?.boundaryAt === unreadBoundaryAt ? taken.anchor : null;
  return useMemo(
    () => ({
      translate,
      today,
      unreadBoundaryAt,
      unreadAnchor,
      precedingTimestampMs,
      isTimestampOrdered,
      groupsCloudAgentRuns: true,
      rendersCloudAgentPeers: true,
      cloudAgentPeerIds,
      holdsCloudAgentCards: cloudAgentCards === 'held',
      rendersMcpApps,
      rendersPageWidgets,
      groupChatViewer: groupViewerId === null ? undefined : { authId: groupViewerId, hasGroupChats },
    }),
    [
      translate,
      today,
      unreadBoundaryAt,
      unreadAnchor,
      precedingTimestampMs,
      isTimestampOrdered,
      cloudAgentPeerIds,
      cloudAgentCards,
      rendersMcpApps,
      rendersPageWidgets,
      groupViewerId,
      hasGroupChats,
    ],
  );
}
