import type { EnforcingTeam } from '../../../foundation/model/accounts/enforcingTeam.ts';
import type { TransportKind } from '../../../foundation/resources/clientFailure.ts';
import type { RosterSnapshot } from '../roster/rosterSnapshot.ts';
import { failureCodes } from '../transport/failureCodes.ts';
import { boxAccessOf } from './boxAccess.ts';

/** How far the first contact with the box has come since the account was chosen. */
export type FirstBoxPhase =
  'unsettled' | 'awaiting' | 'restored-roster' | 'connectivity-failure' | 'grace-elapsed' | 'reached';

/** `fetchStamp`: the roster's confirmed fetches when the block began. Only a later one lifts it. */
export type PrivacyBlock =
  { kind: 'clear' } | { kind: 'blocked'; fetchStamp: number; enforcingTeams: readonly EnforcingTeam[] };

export interface FirstBoxBoot {
  firstBox: FirstBoxPhase;
  privacyBlock: PrivacyBlock;
}

export type RosterFacts = Pick<
  RosterSnapshot,
  'loadState' | 'boxFailure' | 'isShowingRestoredRoster' | 'confirmedFetches'
>;

export type FirstBoxEvent =
  { kind: 'account-changed' | 'grace-elapsed' } | { kind: 'roster'; snapshot: RosterFacts };

export const BEFORE_FIRST_BOX: FirstBoxBoot = { firstBox: 'unsettled', privacyBlock: { kind: 'clear' } };

export function firstBoxBootReducer(state: FirstBoxBoot, event: FirstBoxEvent): FirstBoxBoot {
  switch (event.kind) {
    case 'account-changed':
      return BEFORE_FIRST_BOX;
    case 'grace-elapsed':
      return state.firstBox === 'reached' ? state : { ...state, firstBox: 'grace-elapsed' };
    case 'roster':
      return {
        firstBox: nextPhase(state.firstBox, event.snapshot),
        privacyBlock: nextBlock(state.privacyBlock, event.snapshot),
      };
  }
}

const connectivityKinds: readonly (TransportKind | undefined)[] = ['network', 'timeout', 'dns', 'refused'];

function nextPhase(phase: FirstBoxPhase, roster: RosterFacts): FirstBoxPhase {
  const { loadState, boxFailure } = roster;
  // A box that sleeps has been found, and wakes when it is needed.
  if (phase === 'reached' || loadState === 'ready' || boxAccessOf(boxFailure).kind === 'asleep')
    return 'reached';
  if (phase === 'grace-elapsed') return phase;
  if (roster.isShowingRestoredRoster) return 'restored-roster';
  const isOffline =
    loadState === 'failed'
      ? connectivityKinds.includes(boxFailure?.transportKind)
      : phase === 'connectivity-failure';
  return isOffline ? 'connectivity-failure' : 'awaiting';
}

function nextBlock(block: PrivacyBlock, roster: RosterFacts): PrivacyBlock {
  const { loadState, boxFailure, confirmedFetches } = roster;
  if (boxFailure?.code === failureCodes.boxWithoutStorage) {
    const earlier = block.kind === 'blocked' ? block : { fetchStamp: confirmedFetches, enforcingTeams: [] };
    const enforcingTeams = boxFailure.cloudAgentStorageDisabled?.enforcingTeams ?? earlier.enforcingTeams;
    return { kind: 'blocked', fetchStamp: earlier.fetchStamp, enforcingTeams };
  }
  const isLifted =
    block.kind === 'blocked' && !boxFailure && loadState === 'ready' && confirmedFetches > block.fetchStamp;
  return isLifted ? { kind: 'clear' } : block;
}
