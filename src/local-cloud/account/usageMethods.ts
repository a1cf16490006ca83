import { UsageBillingMethods } from '../../proto/duzaziru/v1/usage_billing_pb.js';
import { backendMethods } from '../backend/methods.ts';

/** Nothing has been used, and nothing is limited. */
export const usageMethods = backendMethods('DashboardService', UsageBillingMethods, {
  getTambUsageStatus: () => ({}),
  getCurrentPeriodUsage: () => ({}),
  getTambAccessStatus: () => ({}),
});
