import { isKeyOf } from '../../foundation/validate/records.ts';
import type { MainEdgeHandlers } from '../hostArea.ts';
import { rpcTracing } from './backend/backendClient.ts';
import type { ExperimentsService } from './experiments/experimentsService.ts';
import { EXPERIMENTS_REGISTRY, type ExperimentName } from './experiments/registry.ts';

export function experimentHandlers({ experiments }: { experiments: ExperimentsService }) {
  const noteExposure = (name: ExperimentName) => async () => {
    experiments.logExperimentExposure(name);
  };
  return {
    async getExperimentsSnapshot() {
      await experiments.whenOfAccount();
      return experiments.getRendererSnapshot();
    },
    // The call itself counts as the exposure.
    async exposeFeatureGate({ name }) {
      experiments.checkFeatureGate(name);
    },
    async exposeDynamicConfig({ name }) {
      if (isKeyOf(EXPERIMENTS_REGISTRY.DYNAMIC_CONFIGS, name)) experiments.getDynamicConfig(name);
    },
    logGroupChatDiscouragementExperimentExposure: noteExposure('tamb_group_chat_discouragement'),
    logInviteTeammatesExperimentExposure: noteExposure('tamb_invite_teammates_placement'),
    logOnboardingJobRoleExperimentExposure: noteExposure('tamb_onboarding_job_role'),
    logOnboardingRoleUseCaseBotsExperimentExposure: noteExposure('tamb_onboarding_role_use_case_bots'),
    logOnboardingConnectorStepExperimentExposure: noteExposure('tamb_onboarding_connector_step'),
    logShoppingTryOnExperimentExposure: noteExposure('orvo_bot_shopping_try_on'),

    applyFeatureFlagOverride: async ({ command }) => experiments.applyFeatureFlagOverrideCommand(command),
    applyExperimentOverride: async ({ command }) => experiments.applyExperimentOverrideCommand(command),
    refreshFeatureFlags: experiments.refresh,
    startRpcTraceWindow: async () => rpcTracing.startRpcTraceWindow(),
  } satisfies Partial<MainEdgeHandlers>;
}
