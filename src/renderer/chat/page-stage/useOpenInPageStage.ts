import { use, useCallback } from 'react';
import type { PageStageTarget, PageSurface } from '../../client/library/pageStage.ts';
import { useClient } from '../../client/useClient.tsx';
import { useShownTranscript } from '../references/shownTranscript.ts';
import { BesideThreadContext } from '../../client/selection/useViewedSessionId.ts';

const STAGE_GATE = 'tamb_page_stage';

/** Opens a page over the chat on screen, which goes on below it. False when the caller has to show it in another way. */
export function useOpenInPageStage(surface: PageSurface = 'chat') {
  const { experiments, pageStage, roster, selection } = useClient();
  const shownAgentId = useShownTranscript()?.agentId;
  const isBesideThread = use(BesideThreadContext);
  return useCallback(
    (target: PageStageTarget, title: string, returnFocusTo: HTMLElement | null): boolean => {
      experiments.logGateExposure(STAGE_GATE);
      const agentId = selection.readCurrentAgentId();
      const isElsewhere = shownAgentId !== undefined && shownAgentId !== agentId;
      if (!experiments.isGateOn(STAGE_GATE) || agentId === null || isElsewhere) return false;
      const isGroup = roster.snapshots.get().agentsById.get(agentId)?.isGroup === true;
      return pageStage.open({
        agentId,
        isBesideThread,
        groupChatId: isGroup ? agentId : undefined,
        target,
        surface,
        title,
        returnFocusTo,
      });
    },
    [experiments, pageStage, roster, selection, shownAgentId, isBesideThread, surface],
  );
}
