import { AnalyticsMethods } from '../../proto/duzaziru/v1/analytics_pb.js';
import type { BootstrapDocument } from '../../contracts/host/backendWire.ts';
import { backendMethods, callerKey } from '../backend/methods.ts';
import type { CloudParts } from '../parts.ts';
import { mapTileTemplatesAt } from '../pictures/mapTile.ts';

const isOn = { value: { enabled: true }, groupName: 'treatment' };

export const bootstrapMethods = ({
  gates,
  habits,
  websiteUrl,
}: Pick<CloudParts, 'gates' | 'habits' | 'websiteUrl'>) =>
  backendMethods('AnalyticsService', AnalyticsMethods, {
    bootstrapStatsig(_, { values }) {
      const userId = values.get(callerKey)?.identity.userId;
      // Little is open to strangers.
      const open = userId ? gates : {};
      const map = { tiles: mapTileTemplatesAt(websiteUrl()) };
      const document: BootstrapDocument = {
        user: { ...(userId && { userID: `user-${userId}` }) },
        gates: { ...open, tamb_orvo_force_main_agent_selection: habits.asksForMainBot === true },
        configs: {
          orvo_bot_places_map: map,
          orvo_bot_hotels_map: map,
          ...(habits.hasOlderUsageSettings && { tamb_usage_breakdown: { enabled: false } }),
        },
        experiments: {
          orvo_bot_shopping_try_on: isOn,
          tamb_onboarding_connector_step: isOn,
          tamb_onboarding_job_role: isOn,
        },
      };
      return { config: JSON.stringify(document) };
    },
  });
