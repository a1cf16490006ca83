import type { CellView } from '../../../foundation/resources/cell.ts';
import { deriveCell } from '../../../foundation/resources/deriveCell.ts';
import type { PageExperiments } from '../../../contracts/host/experiments.ts';

export interface EnabledFeatures {
  gates: ReadonlySet<string>;
  hasAgents: boolean;
}

/** What modules know of the account. A field is left out until it is known. */
export interface AccountReadings {
  hasTeam?: boolean;
  mayGrantToOutsiders?: boolean;
  hasUnifiedBilling?: boolean;
}

/** What decides which features there are. */
export interface FeatureReadings extends AccountReadings {
  experiments: Pick<PageExperiments, 'featureGates'> | null;
  hasAgents: boolean;
}

/** Features that need more than their gate. */
const dependentFeatures: Readonly<Record<string, (readings: FeatureReadings) => boolean>> = {
  orvo_bot_multiplayer: ({ hasTeam = true }) => hasTeam,
  orvo_bot_in_place_share: ({ hasTeam = false, mayGrantToOutsiders = false }) =>
    hasTeam && mayGrantToOutsiders,
};

function enabledFeaturesOf(readings: FeatureReadings): EnabledFeatures {
  const gates = Object.entries(readings.experiments?.featureGates ?? {})
    .filter(([gate, isOn]) => isOn && (dependentFeatures[gate]?.(readings) ?? true))
    .map(([gate]) => gate);
  if (readings.hasUnifiedBilling) gates.push('unified-billing');
  return Object.freeze({ gates: new Set(gates), hasAgents: readings.hasAgents });
}

/** Follows the readings. The cell changes only when they lead to other features. */
export function deriveEnabledFeatures(
  sources: readonly { subscribe(fn: () => void): () => void }[],
  read: () => FeatureReadings,
): { enabledFeatures: CellView<EnabledFeatures>; stop(): void } {
  const derived = deriveCell(sources, () => enabledFeaturesOf(read()), { name: 'enabled-features' });
  return { enabledFeatures: derived.snapshots, stop: derived.dispose };
}
