import { AnalyticsMethods } from '../../proto/duzaziru/v1/analytics_pb.js';
import type { BootstrapDocument } from '../../contracts/host/backendWire.ts';
import { backendMethods, callerKey } from '../backend/methods.ts';
import type { CloudParts } from '../parts.ts';
import { mapTileTemplatesAt } from '../pictures/mapTile.ts';

export const bootstrapMethods = ({ gates, websiteUrl }: Pick<CloudParts, 'gates' | 'websiteUrl'>) =>
  backendMethods('AnalyticsService', AnalyticsMethods, {
    bootstrapStatsig(_, { values }) {
      const userID = values.get(callerKey)?.identity.authId;
      const map = { tiles: mapTileTemplatesAt(websiteUrl()) };
      const document: BootstrapDocument = {
        user: { ...(userID && { userID }) },
        gates,
        configs: { orvo_bot_places_map: map, orvo_bot_hotels_map: map },
        experiments: { orvo_bot_shopping_try_on: { value: { enabled: true }, groupName: 'treatment' } },
      };
      return { config: JSON.stringify(document) };
    },
  });
