import type { MainEdgeHandlers } from '../hostArea.ts';
import { fetchIsPrivacyModeEnabled } from './account-data/privacyMode.ts';
import { fetchPrReviewPreferences } from './account-data/prReview.ts';
import {
  allowTraining,
  disallowTraining,
  enablePrivacyMode,
  fetchTrainingOptInPrompt,
  fetchTrainingSetting,
  markTrainingOptInPromptSeen,
} from './account-data/training.ts';
import type { SignedInAccount } from './signedInAccount.ts';

export const privacyHandlers = ({ account }: { account: SignedInAccount }) =>
  ({
    getMivrenPrivacyModeEnabled: () => account.read(fetchIsPrivacyModeEnabled),
    enableMivrenPrivacyMode: () => account.read(enablePrivacyMode),
    getMivrenPrReviewPreferences: () => account.read(fetchPrReviewPreferences),
    getMivrenTrainingSetting: () => account.read(fetchTrainingSetting),
    // At a sign-out, pages ask again before they hear of it.
    getMivrenTrainingOptIn: async () =>
      (await account.readIfSignedIn(fetchTrainingOptInPrompt)) ?? 'unavailable',
    markMivrenTrainingOptInPromptSeen: () => account.read(markTrainingOptInPromptSeen),
    allowMivrenTraining: () => account.read(allowTraining),
    disallowMivrenTraining: () => account.read(disallowTraining),
  }) satisfies Partial<MainEdgeHandlers>;
