import type { Clock } from '../../foundation/clock.ts';
import { AccountMethods, PrivacyMode } from '../../proto/duzaziru/v1/account_pb.js';
import { backendMethods, callerOf } from '../backend/methods.ts';
import { usageOf } from '../usage/usageRecord.ts';
import type { CloudAccount } from '../world/accounts.ts';

/** From this much use on, the service gives a reset to those who let it train on their data. */
const OFFERED_FROM_PERCENT = 75;

interface Privacy {
  mode: PrivacyMode;
  hasSeenOffer?: boolean;
}

const privacyOf = (account: CloudAccount) =>
  account.keep<Privacy>('privacy', () => ({ mode: PrivacyMode.NO_TRAINING }));

/** Whether models may learn from an account, and what its user gets for it. */
export function trainingMethods({ clock }: { clock: Clock }) {
  const isOffered = (account: CloudAccount) =>
    privacyOf(account).mode === PrivacyMode.NO_TRAINING &&
    usageOf(account, clock.now()).percent >= OFFERED_FROM_PERCENT;

  return backendMethods('DashboardService', AccountMethods, {
    getUserPrivacyMode: (_, context) => ({ privacyMode: privacyOf(callerOf(context)).mode }),
    setUserPrivacyMode({ privacyMode }, context) {
      const account = callerOf(context);
      const usageResetPerformed =
        isOffered(account) && privacyMode === PrivacyMode.USAGE_CODEBASE_TRAINING_ALLOWED;
      if (usageResetPerformed) usageOf(account, clock.now()).percent = 0;
      privacyOf(account).mode = privacyMode;
      return { usageResetPerformed };
    },
    shouldShowOrvoBotTrainingOptInPopup(_, context) {
      const account = callerOf(context);
      return { shouldShow: isOffered(account), promptSeen: privacyOf(account).hasSeenOffer === true };
    },
    markOrvoBotTrainingOptInPromptSeen(_, context) {
      privacyOf(callerOf(context)).hasSeenOffer = true;
      return {};
    },
  });
}
