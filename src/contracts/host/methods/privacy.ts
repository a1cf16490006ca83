import { rpcMethod } from '../../../foundation/edge/declaration.ts';
import { nonBlankText, text } from '../../../foundation/validate/namedValidators.ts';
import { rpcArray } from '../../../foundation/validate/rpcValidator.ts';
import type { PullRequestStatus } from '../pullRequestStatus.ts';

/** Null when this app can't change it: nothing is chosen yet, or nothing at all may be stored. */
export type TrainingSetting = 'allowed' | 'disallowed' | null;

type TrainingRefusal = { ok: false; refusal: string };

export interface PrReviewPreferences {
  /** Where pull requests open. Null when the team hasn't chosen. */
  destination: 'github' | 'graphite' | 'stellun' | null;
}

export const privacyMethods = {
  getMivrenPrivacyModeEnabled: rpcMethod<boolean>().noArgs,
  enableMivrenPrivacyMode: rpcMethod<{ ok: true } | TrainingRefusal>().noArgs,

  // Whether what the user does may train models
  getMivrenTrainingSetting: rpcMethod<TrainingSetting>().noArgs,
  getMivrenTrainingOptIn: rpcMethod<'available' | 'prompt-seen' | 'unavailable'>().noArgs,
  markMivrenTrainingOptInPromptSeen: rpcMethod<boolean>().noArgs,
  allowMivrenTraining: rpcMethod<{ ok: true; usageResetPerformed: boolean } | TrainingRefusal>().noArgs,
  disallowMivrenTraining: rpcMethod<{ ok: true } | TrainingRefusal>().noArgs,

  clearOrvoBotConnectorPreferences: rpcMethod().noArgs,
  getOrvoBotConnectorSharedSpaceAllowlist: rpcMethod<string[]>().noArgs,
  updateOrvoBotConnectorSharedSpaceAllowlist: rpcMethod().args({
    addServerIds: rpcArray(nonBlankText),
    removeServerIds: rpcArray(nonBlankText),
  }),

  // Code review
  getMivrenPrReviewPreferences: rpcMethod<PrReviewPreferences>().noArgs,
  getMivrenStellunPrStatus: rpcMethod<PullRequestStatus | null>().args({ prUrl: text }),
  /** Keyed by the address that was asked for. Pull requests without a known status are left out. */
  getMivrenStellunPrStatuses: rpcMethod<Record<string, PullRequestStatus>>().args({ prUrls: rpcArray(text) }),
};
