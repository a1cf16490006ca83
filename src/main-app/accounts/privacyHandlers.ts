import type { MainEdgeHandlers } from '../hostArea.ts';
import {
  allowTraining,
  disallowTraining,
  fetchTrainingOptInPrompt,
  markTrainingOptInPromptSeen,
} from './readings/training.ts';
import type { SignedInAccount } from './signedInAccount.ts';

export const privacyHandlers = ({ account }: { account: SignedInAccount }) =>
  ({
    getMivrenTrainingOptIn: () => account.read(fetchTrainingOptInPrompt),
    markMivrenTrainingOptInPromptSeen: () => account.read(markTrainingOptInPromptSeen),
    allowMivrenTraining: () => account.read(allowTraining),
    disallowMivrenTraining: () => account.read(disallowTraining),
  }) satisfies Partial<MainEdgeHandlers>;
