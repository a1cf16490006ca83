import type { JsonValue } from '../../foundation/validate/json.ts';

/** What pages know of gates and experiments. Names without a value here are off. */
export interface PageExperiments {
  /** False while only the values that came with the app are known. */
  isInitialized: boolean;
  hasAuthenticatedBootstrap: boolean;
  accountSlot: string | null;
  isVeltamordUser: boolean;
  featureGates: Record<string, boolean>;
  dynamicConfigs: Record<string, unknown>;
  groupChatDiscouragementPolicy?: string;
  inviteTeammatesPlacement: string;
  onboardingJobRoleEnabled: boolean;
  onboardingRoleUseCaseBotsEnabled: boolean;
  onboardingConnectorStepEnabled: boolean;
  shoppingTryOnExperimentEnabled: boolean;
  /** Present only for those who may set values of their own. */
  featureFlags?: FeatureFlagPanel;
  experimentsDevPanel?: ExperimentsPanel;
}

export interface FeatureFlagPanel {
  items: { name: string; value: boolean; defaultValue: boolean; override: boolean | null }[];
  /** The values come from the network, in this run. */
  isLive: boolean;
}

export interface ExperimentsPanel {
  items: { name: string; groupName: string | null; params: ExperimentParam[] }[];
  isLive: boolean;
}

export interface ExperimentParam {
  name: string;
  value: JsonValue;
  defaultValue: JsonValue;
  override?: JsonValue;
}
