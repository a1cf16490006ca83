import { useExposedGate } from '../../../client/experiments/featureGates.ts';

/** Whether to offer the Bot's service accounts, in a view that would offer them. */
export const useServiceAccountsShown = (wouldShow: boolean): boolean =>
  useExposedGate('orvo_bot_service_accounts', { isExposed: wouldShow }) && wouldShow;
