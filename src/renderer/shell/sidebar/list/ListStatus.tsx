import { unreachable } from '../../../../foundation/errors/unreachable.ts';
import { boxAccessOf } from '../../../client/box/boxAccess.ts';
import { useSelectedTeamId } from '../../../client/team/useTeams.ts';
import { useClient } from '../../../client/useClient.tsx';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { useStore, useStoreSelector } from '../../../platform/stores/useStoreSelector.ts';
import { agentsListState } from '../agentsListState.ts';
import { text as sectionText } from '../sections/messages.ts';
import { text } from '../messages.ts';
import { RecoverOffer } from '../RecoverOffer.tsx';
import { useSidebar } from '../sidebarContext.ts';
import {
  ComputerAsleepNotice,
  SidebarConnectingState,
  SidebarEmpty,
  SidebarLoading,
  SidebarStateRow,
  SidebarTeamAccessBlockedState,
  SidebarUnreachableState,
} from '../StateRows.tsx';
import { useSidebarSections } from '../sections/useSidebarSections.ts';
import type { ListedAgent } from './sidebarContents.ts';

function useListState(rows: readonly ListedAgent[]) {
  const { roster, boxHostPhase, isBoxWaking, connection } = useClient();
  const phase = useStore(boxHostPhase.snapshots);
  // The host knows only of a sleep that it has allowed; the event stream finds any other.
  const isFoundAsleep = useStoreSelector(connection.snapshots, ({ isBoxAsleep }) => isBoxAsleep);
  // Both keep reporting the sleep until the box is awake.
  const isWaking = useStore(isBoxWaking);
  const isAsleep = !isWaking && (phase === 'asleep' || (isFoundAsleep && phase === 'settled'));
  const { isFetching, isRestored, ...facts } = useStoreSelector(
    roster.snapshots,
    ({ boxFailure, failure, loadState, isFetching, isShowingRestoredRoster }) => ({
      failures: [boxFailure, failure].filter((own) => own !== null),
      loadState,
      isFetching,
      isRestored: isShowingRestoredRoster,
    }),
  );
  const isHeld = useStoreSelector(useSidebar().rows, (shown) => shown.isHeld);
  const loadState = isHeld ? 'loading' : facts.loadState;
  const state = agentsListState({ ...facts, loadState, rows, isBoxParked: phase === 'asleep' });
  const isTeamDenied =
    useSelectedTeamId() !== null && facts.failures.some((failure) => boxAccessOf(failure).kind === 'denied');
  return {
    state,
    phase,
    isRestored,
    isAsleep,
    isTeamDenied,
    retry: { isRetrying: isFetching, onRetry: roster.retry },
  };
}

/** Stands in the place of the rows while there are none, and below them while others are still to come. */
export function ListStatus({ agents, hasHidden }: { agents: readonly ListedAgent[]; hasHidden: boolean }) {
  const { state, phase, isRestored, isTeamDenied, retry } = useListState(agents);
  switch (state.status) {
    case 'ready':
    case 'failed':
      return null;
    case 'loading':
      // On a new computer, the server's Bots are there at once, and the others when the box is awake.
      if (state.previous) return isRestored ? null : <SidebarLoading />;
      return phase === 'settled' ? <SidebarLoading /> : <SidebarConnectingState />;
    case 'empty':
      return !hasHidden && <SidebarEmpty />;
    case 'unavailable':
      if (isTeamDenied) return <SidebarTeamAccessBlockedState {...retry} />;
      return (
        <SidebarUnreachableState
          reason={state.reason === 'asleep' ? 'asleep' : 'access-blocked'}
          {...retry}
        />
      );
    default:
      return unreachable(state);
  }
}

/** Below the rows, where it is seen however long the list is. */
export function ListNotices({ agents }: { agents: readonly ListedAgent[] }) {
  const say = useTranslate();
  const { state, isAsleep, isTeamDenied, retry } = useListState(agents);
  const sections = useSidebarSections();
  return (
    <>
      {sections.saveFailure && (
        <SidebarStateRow
          modifier="unsaved"
          label={say(sectionText.notSaved)}
          body={say(sectionText.notSavedDetail)}
          isRetrying={false}
          onRetry={sections.retry}
        />
      )}
      {state.status === 'failed' && state.previous && (
        <SidebarStateRow
          modifier="unreachable"
          label={say(text.listFailed)}
          body={say(text.listFailedDetail)}
          {...retry}
        />
      )}
      {state.status === 'ready' && isTeamDenied && <SidebarTeamAccessBlockedState {...retry} />}
      <RecoverOffer />
      {state.status === 'ready' && isAsleep && <ComputerAsleepNotice />}
    </>
  );
}
