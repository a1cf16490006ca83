import { Code } from '@connectrpc/connect';
import { PrivacyMode } from '../../../proto/duzaziru/v1/account_pb.js';
import type { TrainingSetting } from '../../../contracts/host/methods/privacy.ts';
import type { BackendAccess } from '../backend/backendAccess.ts';
import { isConnectError } from '../backend/connectErrors.ts';
import { dashboardClient, shortTimeout } from './dashboard.ts';
import { fetchIsPrivacyModeEnabled, fetchPrivacyMode, modesWithTraining } from './privacyMode.ts';
import { reportReadingFailure } from './reportFailure.ts';

const reportFailure = (error: unknown) => reportReadingFailure('privacy-mode', error);

export async function fetchTrainingOptInPrompt(
  access: BackendAccess,
): Promise<'available' | 'prompt-seen' | 'unavailable'> {
  const answer = await dashboardClient(access).shouldShowOrvoBotTrainingOptInPopup({}, shortTimeout);
  if (!answer.shouldShow) return 'unavailable';
  return answer.promptSeen ? 'prompt-seen' : 'available';
}

/** A stricter choice than "no training" isn't offered here, since this app couldn't bring it back. */
export async function fetchTrainingSetting(access: BackendAccess): Promise<TrainingSetting> {
  const mode = await fetchPrivacyMode(access);
  if (modesWithTraining.includes(mode)) return 'allowed';
  return mode === PrivacyMode.NO_TRAINING ? 'disallowed' : null;
}

export async function markTrainingOptInPromptSeen(access: BackendAccess): Promise<boolean> {
  try {
    await dashboardClient(access).markOrvoBotTrainingOptInPromptSeen({}, shortTimeout);
    return true;
  } catch (error) {
    reportFailure(error);
    return false;
  }
}

export interface TrainingRefusal {
  ok: false;
  /** `not-permitted`: the user's team decides. */
  refusal: 'not-permitted' | 'failed';
}

/** The backend may reward this by resetting the week's usage. */
export const allowTraining = (access: BackendAccess) =>
  choosePrivacyMode(access, PrivacyMode.USAGE_CODEBASE_TRAINING_ALLOWED);

export async function disallowTraining(access: BackendAccess): Promise<{ ok: true } | TrainingRefusal> {
  const answer = await choosePrivacyMode(access, PrivacyMode.NO_TRAINING);
  return answer.ok ? { ok: true } : answer;
}

/** For what must stay out of any training. A stricter choice is kept, and so is one that can't be read. */
export async function enablePrivacyMode(access: BackendAccess): Promise<{ ok: true } | TrainingRefusal> {
  try {
    if (await fetchIsPrivacyModeEnabled(access)) return { ok: true };
  } catch (error) {
    reportFailure(error);
    return { ok: false, refusal: 'failed' };
  }
  return disallowTraining(access);
}

async function choosePrivacyMode(
  access: BackendAccess,
  privacyMode: PrivacyMode,
): Promise<{ ok: true; usageResetPerformed: boolean } | TrainingRefusal> {
  try {
    const { usageResetPerformed } = await dashboardClient(access).setUserPrivacyMode(
      { privacyMode },
      shortTimeout,
    );
    return { ok: true, usageResetPerformed };
  } catch (error) {
    if (isConnectError(error, Code.PermissionDenied)) return { ok: false, refusal: 'not-permitted' };
    reportFailure(error);
    return { ok: false, refusal: 'failed' };
  }
}
