import type { ClientFailure } from '../../../foundation/resources/clientFailure.ts';
import type { FirstRunPhase } from '../../client/account/first-run/firstRunStore.ts';
import type { FirstBoxPhase } from '../../client/box/firstBoxState.ts';
import type { BootState } from '../../client/root/accountChange.ts';
import type { RosterLoadState } from '../../client/roster/rosterSnapshot.ts';

export interface AppViewInputs {
  boot: BootState;
  /** The boot generation for which the view last opened. */
  openedGeneration: number | null;
  isLocaleSettled: boolean;
  isAccountAuthorizedForAppView: boolean;
  hasAccountSlot: boolean;
  rosterLoadState: RosterLoadState;
  isShowingRestoredRoster: boolean;
  rosterFailure: ClientFailure | null;
  firstBoxPhase: FirstBoxPhase;
  firstRunPhase: FirstRunPhase['kind'];
  isPrivacyBlocked: boolean;
  isClientPaused: boolean;
  isComputerRebuildLocked: boolean;
}

/** `held`: nothing yet. `chrome`: the shell's frame without content. */
export type AppView = { kind: 'children'; boot: BootState } | { kind: 'held' | 'chrome' };

const HELD: AppView = { kind: 'held' };
const CHROME: AppView = { kind: 'chrome' };

function isAppViewReady(inputs: AppViewInputs): boolean {
  if (!inputs.isLocaleSettled || inputs.boot.status !== 'ready') return false;
  const waitsForRoster =
    inputs.isAccountAuthorizedForAppView &&
    inputs.hasAccountSlot &&
    inputs.rosterLoadState === 'loading' &&
    !inputs.isShowingRestoredRoster;
  return !waitsForRoster || (inputs.firstBoxPhase !== 'unsettled' && inputs.firstBoxPhase !== 'awaiting');
}

/** `shellGeneration`: the boot generation in which the first run reached the shell. */
export function decideAppView(inputs: AppViewInputs, shellGeneration: number | null): AppView {
  const { boot, openedGeneration, firstRunPhase } = inputs;
  const base: AppView = isAppViewReady(inputs) ? { kind: 'children', boot } : HELD;
  // A restore still carries the number of the boot before it.
  const hasOpened = boot.status === 'ready' && openedGeneration === boot.generation;
  if (
    hasOpened ||
    boot.status === 'failed' ||
    !inputs.isLocaleSettled ||
    !inputs.isAccountAuthorizedForAppView
  )
    return base;

  const awaitsShell =
    firstRunPhase === 'shell'
      ? shellGeneration !== boot.generation
      : firstRunPhase === 'checking' || firstRunPhase === 'probing';
  if (openedGeneration !== null)
    return base.kind === 'children' && (inputs.isClientPaused || !awaitsShell) ? base : CHROME;

  if (!isBoundForShell(inputs)) return base;
  if (boot.status === 'restoring') return inputs.isShowingRestoredRoster ? CHROME : base;
  return base.kind === 'children' && inputs.hasAccountSlot && awaitsShell ? CHROME : base;
}

/** The frame is drawn ahead only then. Otherwise it would flash before a screen of another kind. */
const isBoundForShell = (inputs: AppViewInputs) =>
  !inputs.isPrivacyBlocked &&
  !inputs.isClientPaused &&
  !inputs.isComputerRebuildLocked &&
  inputs.rosterFailure === null &&
  inputs.rosterLoadState !== 'failed' &&
  (inputs.firstBoxPhase === 'restored-roster' || inputs.firstBoxPhase === 'reached') &&
  inputs.firstRunPhase !== 'onboarding' &&
  inputs.firstRunPhase !== 'failed';
