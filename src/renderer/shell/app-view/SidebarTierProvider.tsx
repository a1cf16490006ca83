import { type ReactNode, useEffect } from 'react';
import { useFeatureGateState, useLogGateExposure } from '../../client/experiments/featureGates.ts';
import type { RosterSnapshot } from '../../client/roster/rosterSnapshot.ts';
import type { SidebarTier } from '../../client/ui-state/sidebarMode.ts';
import { SidebarTierContext } from '../../client/ui-state/useUiState.ts';
import { useClient } from '../../client/useClient.tsx';
import { useStoreSelector } from '../../platform/stores/useStoreSelector.ts';

const TIERS_GATE = 'tamb_sidebar_tiers';
const FEW_AT_MOST = 4;

/** Hidden Bots count, since only the plain sidebar leads back to them. Without a Bot, it leads to the first. */
function tierOf({ agents, loadState, isShowingRestoredRoster }: RosterSnapshot): SidebarTier | null {
  const count = agents.rows.length;
  if ((loadState !== 'ready' && !isShowingRestoredRoster) || count === 0 || count > FEW_AT_MOST) return null;
  return count === 1 ? 'solo' : 'few';
}

export function SidebarTierProvider({
  isSidebarShown,
  children,
}: {
  isSidebarShown: boolean;
  children: ReactNode;
}) {
  const rosterTier = useStoreSelector(useClient().roster.snapshots, tierOf);
  const tier = isSidebarShown ? rosterTier : null;
  const isGateOn = useFeatureGateState(TIERS_GATE) === 'on';
  const logExposure = useLogGateExposure();
  useEffect(() => {
    if (tier !== null) logExposure(TIERS_GATE);
  }, [tier, logExposure]);
  return <SidebarTierContext value={isGateOn ? tier : null}>{children}</SidebarTierContext>;
}
