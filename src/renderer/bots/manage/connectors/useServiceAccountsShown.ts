import { useExposedGate } from '../../../client/experiments/featureGates.ts';

/** Whether a way to the Bot's service accounts is there, for a view that would show one. */
export const useServiceAccountsShown = (wouldShow: boolean): boolean =>
  useExposedGate('orvo_bot_service_accounts', { isExposed: wouldShow }) && wouldShow;
