import { type DerivedCell, deriveCell } from '../../../foundation/resources/deriveCell.ts';
import { shownValue } from '../../../foundation/resources/readState.ts';
import type { ClientSession } from '../clientModule.ts';
import type { TeamStore } from '../team/team.ts';
import type { ExperimentsStore } from './experiments.ts';

export interface FeatureGateSnapshot {
  /** Null while the gates of whoever is signed in aren't known. Those of the last account never count. */
  gates: Readonly<Record<string, boolean>> | null;
  /** The team that they hold in. */
  teamId: number | null;
}

export type FeatureGateSnapshotStore = DerivedCell<FeatureGateSnapshot>;

export function createFeatureGateSnapshot({
  experiments,
  team,
  session,
}: {
  experiments: Pick<ExperimentsStore, 'snapshots' | 'snapshotReadSettled' | 'hasSnapshotForSession'>;
  team: Pick<TeamStore, 'snapshots'>;
  session: Pick<ClientSession, 'accountSlot'>;
}): FeatureGateSnapshotStore {
  const readGates = () => {
    const snapshot = experiments.snapshots.get();
    // A host that was asked and has none leaves all gates off.
    if (!snapshot) return experiments.snapshotReadSettled.get() ? {} : null;
    return experiments.hasSnapshotForSession() ? snapshot.featureGates : null;
  };
  return deriveCell(
    [experiments.snapshots, experiments.snapshotReadSettled, team.snapshots, session.accountSlot],
    () => ({ gates: readGates(), teamId: shownValue(team.snapshots.get())?.selectedTeamId ?? null }),
    { name: 'feature-gates' },
  );
}
