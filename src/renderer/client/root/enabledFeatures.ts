import { type Cell, createCell } from '../../../foundation/resources/cell.ts';
import type { PageExperiments } from '../../../contracts/host/experiments.ts';

export interface EnabledFeatures {
  gates: ReadonlySet<string>;
  hasAgents: boolean;
}

/** What decides which features there are. Undefined: not known yet. */
export interface FeatureReadings {
  experiments: Pick<PageExperiments, 'featureGates'> | null;
  hasAgents: boolean;
  hasTeam?: boolean;
  mayGrantToOutsiders?: boolean;
  hasUnifiedBilling?: boolean;
}

/** Features that need more than their gate. */
const dependentFeatures: Readonly<Record<string, (readings: FeatureReadings) => boolean>> = {
  orvo_bot_multiplayer: ({ hasTeam = true }) => hasTeam,
  orvo_bot_in_place_share: ({ hasTeam = false, mayGrantToOutsiders = false }) =>
    hasTeam && mayGrantToOutsiders,
};

export function enabledFeaturesOf(readings: FeatureReadings): EnabledFeatures {
  const gates = Object.entries(readings.experiments?.featureGates ?? {})
    .filter(([gate, isOn]) => isOn && (dependentFeatures[gate]?.(readings) ?? true))
    .map(([gate]) => gate);
  if (readings.hasUnifiedBilling) gates.push('unified-billing');
  return Object.freeze({ gates: new Set(gates), hasAgents: readings.hasAgents });
}

/** Follows the readings. The cell stays the same while they come to the same. */
export function deriveEnabledFeatures(
  sources: readonly { subscribe(fn: () => void): () => void }[],
  read: () => FeatureReadings,
): { enabledFeatures: Cell<EnabledFeatures>; stop(): void } {
  const enabledFeatures = createCell(enabledFeaturesOf(read()), { name: 'enabled-features' });
  const stops = sources.map((source) =>
    source.subscribe(() => enabledFeatures.set(enabledFeaturesOf(read()))),
  );
  return {
    enabledFeatures,
    stop() {
      for (const stop of stops) stop();
    },
  };
}
