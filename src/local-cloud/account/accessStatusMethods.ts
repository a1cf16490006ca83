import { UsageBillingMethods } from '../../proto/duzaziru/v1/usage_billing_pb.js';
import { backendMethods } from '../backend/methods.ts';
import type { CloudParts } from '../parts.ts';

/** What accounts may not see or have. */
export interface AccessHabits {
  privacyDisclaimerRequired?: boolean;
  speechUiHidden?: boolean;
  orvoConnectorsOnly?: boolean;
}

/** Everybody may see everything, unless told otherwise. */
export const accessStatusMethods = ({ habits }: Pick<CloudParts, 'habits'>) =>
  backendMethods('DashboardService', UsageBillingMethods, {
    getTambAccessStatus: () => ({ ...habits.access }),
  });
