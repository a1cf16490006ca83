import { AnalyticsMethods } from '../../proto/duzaziru/v1/analytics_pb.js';
import type { BootstrapDocument } from '../../contracts/host/backendWire.ts';
import { backendMethods, callerKey } from '../backend/methods.ts';

export const bootstrapMethods = ({ gates }: { gates: Readonly<BootstrapDocument['gates']> }) =>
  backendMethods('AnalyticsService', AnalyticsMethods, {
    bootstrapStatsig(_, { values }) {
      const userID = values.get(callerKey)?.identity.authId;
      const document: BootstrapDocument = {
        user: { ...(userID && { userID }) },
        gates,
        configs: {},
        experiments: {},
      };
      return { config: JSON.stringify(document) };
    },
  });
