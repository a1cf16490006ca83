import { UsageBillingMethods } from '../../proto/duzaziru/v1/usage_billing_pb.js';
import { backendMethods } from '../backend/methods.ts';

/** Everybody may see everything. */
export const accessStatusMethods = backendMethods('DashboardService', UsageBillingMethods, {
  getTambAccessStatus: () => ({}),
});
