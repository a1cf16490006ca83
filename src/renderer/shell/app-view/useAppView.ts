import { useState } from 'react';
import type { FirstRunPhase } from '../../client/account/first-run/firstRunStore.ts';
import { useIsRebuildLocked } from '../../client/box/rebuild/useComputerRebuild.ts';
import { useFeatureGate } from '../../client/experiments/featureGates.ts';
import type { RosterSnapshot } from '../../client/roster/rosterSnapshot.ts';
import { useClient } from '../../client/useClient.tsx';
import { hasLanguageSettled } from '../../platform/messages/activeCatalog.ts';
import { useStore, useStoreSelector } from '../../platform/stores/useStoreSelector.ts';
import { type AppView, decideAppView } from './appViewGate.ts';

const rosterInputs = ({ loadState, isShowingRestoredRoster, boxFailure, failure }: RosterSnapshot) => ({
  rosterLoadState: loadState,
  isShowingRestoredRoster,
  rosterFailure: boxFailure ?? failure,
});

export function useAppView(firstRun: FirstRunPhase): AppView {
  const client = useClient();
  const boot = useStore(client.boot);
  const { firstBox, privacyBlock } = useStore(client.firstBoxBoot);
  const [openedGeneration, setOpenedGeneration] = useState<number | null>(null);
  const view = decideAppView(
    {
      ...useStoreSelector(client.roster.snapshots, rosterInputs),
      boot,
      openedGeneration,
      isLocaleSettled: useStore(hasLanguageSettled),
      isAccountAuthorizedForAppView: useStoreSelector(
        client.auth.snapshots,
        ({ status }) => status.kind === 'logged-in',
      ),
      hasAccountSlot: useStore(client.accountSlot) !== null,
      firstBoxPhase: firstBox,
      firstRunPhase: firstRun.kind,
      isPrivacyBlocked: privacyBlock.kind === 'blocked',
      isClientPaused: useFeatureGate('tamb_client_pause'),
      isComputerRebuildLocked: useIsRebuildLocked(),
    },
    // The first run leaves the shell as soon as the account does, so it never stands there for an older boot.
    firstRun.kind === 'shell' ? boot.generation : null,
  );
  if (view.kind === 'children' && openedGeneration !== boot.generation) setOpenedGeneration(boot.generation);
  return view;
}
