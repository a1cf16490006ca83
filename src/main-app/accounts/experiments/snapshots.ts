import type { JsonValue } from '../../../foundation/validate/json.ts';
import type {
  ExperimentsPanel,
  FeatureFlagPanel,
  PageExperiments,
} from '../../../contracts/host/experiments.ts';
import { TAMB_RENDERER_FEATURE_GATES } from './featureGates.ts';
import type { ExperimentOverrides, FlagOverrides } from './overrides.ts';
import type { ValueReader } from './readValues.ts';
import {
  type EXPERIMENTS_REGISTRY,
  type ExperimentName,
  type ExperimentParams,
  RENDERER_DYNAMIC_CONFIGS,
} from './registry.ts';

const quietly = { disableExposureLog: true };

interface PanelSources {
  registry: typeof EXPERIMENTS_REGISTRY;
  values: ValueReader;
  flagOverrides: FlagOverrides;
  experimentOverrides: ExperimentOverrides;
  isLive: boolean;
}

export interface SnapshotSources extends PanelSources {
  account: { slot: string | null; isVeltamordUser: boolean };
  isInitialized: boolean;
  hasAuthenticatedBootstrap: boolean;
  groupChatDiscouragementPolicy: string | undefined;
  allowsOverrides: boolean;
}

type AllExperiments = { [Name in ExperimentName]: ExperimentParams<Name> };

/** Every value in force. The pages get a part of it. */
export interface ExperimentsSnapshot extends PageExperiments {
  experiments: AllExperiments;
}

/** Reading the values for a snapshot doesn't count as an exposure. */
export function computeSnapshot(sources: SnapshotSources): ExperimentsSnapshot {
  const { registry, values, account, groupChatDiscouragementPolicy } = sources;
  const experiments = mapNames(
    registry.EXPERIMENTS,
    (name) => values.readExperiment(name, quietly)?.value ?? registry.EXPERIMENTS[name].fallbackValues,
  ) as AllExperiments;
  return {
    isInitialized: sources.isInitialized,
    hasAuthenticatedBootstrap: sources.hasAuthenticatedBootstrap,
    accountSlot: account.slot,
    isVeltamordUser: account.isVeltamordUser,
    featureGates: mapNames(registry.FLAGS, (name) => values.checkFeatureGate(name, quietly)),
    experiments,
    dynamicConfigs: mapNames(registry.DYNAMIC_CONFIGS, (name) => values.getDynamicConfig(name, quietly)),
    ...(groupChatDiscouragementPolicy && { groupChatDiscouragementPolicy }),
    inviteTeammatesPlacement: experiments.tamb_invite_teammates_placement.placement,
    onboardingJobRoleEnabled: experiments.tamb_onboarding_job_role.enabled,
    onboardingRoleUseCaseBotsEnabled: experiments.tamb_onboarding_role_use_case_bots.enabled,
    onboardingConnectorStepEnabled: experiments.tamb_onboarding_connector_step.enabled,
    shoppingTryOnExperimentEnabled: experiments.orvo_bot_shopping_try_on.enabled,
    ...(sources.allowsOverrides && {
      featureFlags: computeFeatureFlagDevPanel(sources),
      experimentsDevPanel: computeExperimentsDevPanel(sources),
    }),
  };
}

export const rendererExperimentsSnapshot = ({
  experiments: _all,
  ...snapshot
}: ExperimentsSnapshot): PageExperiments => ({
  ...snapshot,
  featureGates: pick(snapshot.featureGates, TAMB_RENDERER_FEATURE_GATES),
  dynamicConfigs: pick(snapshot.dynamicConfigs, RENDERER_DYNAMIC_CONFIGS),
});

const mapNames = <Table extends object, Value>(
  table: Table,
  read: (name: keyof Table & string) => Value,
): Record<string, Value> =>
  Object.fromEntries(Object.keys(table).map((name) => [name, read(name as keyof Table & string)]));

const pick = <Value>(record: Record<string, Value>, names: readonly string[]): Record<string, Value> =>
  Object.fromEntries(Object.entries(record).filter(([name]) => names.includes(name)));

const computeFeatureFlagDevPanel = (sources: PanelSources): FeatureFlagPanel => ({
  items: Object.entries(sources.registry.FLAGS).map(([name, flag]) => ({
    name,
    value: sources.values.checkFeatureGate(name, quietly),
    defaultValue: flag.default,
    override: sources.flagOverrides.read(name),
  })),
  isLive: sources.isLive,
});

function computeExperimentsDevPanel(sources: PanelSources): ExperimentsPanel {
  const { registry, values, experimentOverrides, isLive } = sources;
  const items = Object.entries(registry.EXPERIMENTS).map(([name, entry]) => {
    const reading = values.readExperiment(name as ExperimentName, quietly);
    const defaults: Params = { ...entry.fallbackValues };
    const current: Params = { ...reading?.value };
    const overrides: Params = experimentOverrides.read(name) ?? {};
    return {
      name,
      groupName: reading?.groupName ?? null,
      params: Object.keys({ ...defaults, ...current, ...overrides }).map((param) => ({
        name: param,
        value: current[param] ?? null,
        defaultValue: defaults[param] ?? null,
        ...(param in overrides && { override: overrides[param] }),
      })),
    };
  });
  return { items, isLive };
}

type Params = Readonly<Record<string, JsonValue>>;
