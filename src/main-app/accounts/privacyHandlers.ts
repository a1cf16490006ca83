import type { MainEdgeHandlers } from '../hostArea.ts';
import type { SignedInAccount } from './signedInAccount.ts';

const training = () => import('./readings/training.ts');

export const privacyHandlers = ({ account }: { account: SignedInAccount }) =>
  ({
    getMivrenTrainingOptIn: () =>
      account.read(async (access) => (await training()).fetchTrainingOptInPrompt(access)),
    markMivrenTrainingOptInPromptSeen: () =>
      account.read(async (access) => (await training()).markTrainingOptInPromptSeen(access)),
    allowMivrenTraining: () => account.read(async (access) => (await training()).allowTraining(access)),
    disallowMivrenTraining: () => account.read(async (access) => (await training()).disallowTraining(access)),
  }) satisfies Partial<MainEdgeHandlers>;
