import { rpcMethod } from '../../../foundation/edge/declaration.ts';
import { isJsonValue } from '../../../foundation/validate/json.ts';
import { flag, text } from '../../../foundation/validate/namedValidators.ts';
import { payloadMatching } from '../../../foundation/validate/payload.ts';
import { rpcVariants } from '../../../foundation/validate/rpcVariants.ts';
import type { PageExperiments } from '../experiments.ts';

const flagOverride = rpcVariants('kind', {
  set: { name: text, value: flag },
  clear: { name: text },
  'clear-all': {},
  'set-all-bundled': {},
});

const experimentOverride = rpcVariants('kind', {
  set: { experiment: text, param: text, value: payloadMatching('JSON value', isJsonValue) },
  clear: { experiment: text, param: text },
  'clear-experiment': { experiment: text },
  'clear-all': {},
});

export const experimentMethods = {
  getExperimentsSnapshot: rpcMethod<PageExperiments>().noArgs,

  // That the user came to see what a gate or an experiment decides
  exposeFeatureGate: rpcMethod().args({ name: text }),
  exposeDynamicConfig: rpcMethod().args({ name: text }),
  logGroupChatDiscouragementExperimentExposure: rpcMethod().noArgs,
  logInviteTeammatesExperimentExposure: rpcMethod().noArgs,
  logOnboardingJobRoleExperimentExposure: rpcMethod().noArgs,
  logOnboardingRoleUseCaseBotsExperimentExposure: rpcMethod().noArgs,
  logOnboardingConnectorStepExperimentExposure: rpcMethod().noArgs,
  logShoppingTryOnExperimentExposure: rpcMethod().noArgs,

  // For developers
  applyFeatureFlagOverride: rpcMethod().args({ command: flagOverride }),
  applyExperimentOverride: rpcMethod().args({ command: experimentOverride }),
  refreshFeatureFlags: rpcMethod().noArgs,
  /** Traces all calls for a while. Answers whether it does. */
  startRpcTraceWindow: rpcMethod<boolean>().noArgs,
};
