import { AnalyticsMethods, ClientLogLevel } from '../../proto/duzaziru/v1/analytics_pb.js';
import { serviceOf } from '../../proto/serviceOf.ts';
import { createClient } from '@connectrpc/connect';
import { backendHeaders } from '../../contracts/host/backendWire.ts';
import { getTambBackendClientHeaders } from '../../foundation/model/addresses/clientEnvironment.ts';
import { HOUR_MS } from '../../foundation/timing/durations.ts';
import type { RowSink } from '../../main-core/reliability/skevReliability.ts';
import type { BackendAccess } from '../accounts/backend/backendAccess.ts';
import { createBackendTransport } from '../accounts/backend/backendTransport.ts';

const AnalyticsService = serviceOf('duzaziru.v1.AnalyticsService', AnalyticsMethods);
const LEVELS = { info: ClientLogLevel.INFO, warn: ClientLogLevel.WARN, error: ClientLogLevel.ERROR };

/**
 * Sends without an account, and without the checksum that all other calls of this computer carry, since that could link
 * the rows to a user.
 */
export function createTelemetryUploadClient({
  backend,
  fetch,
}: Pick<BackendAccess, 'backend' | 'fetch'>): RowSink {
  const client = createClient(
    AnalyticsService,
    createBackendTransport({
      baseUrl: backend.backendUrl,
      fetch,
      interceptors: [
        (next) => (request) => {
          const headers = { ...getTambBackendClientHeaders(backend), [backendHeaders.ghostMode]: 'true' };
          for (const [name, value] of Object.entries(headers)) request.header.set(name, value);
          return next(request);
        },
      ],
    }),
  );
  return {
    maxRowAgeMs: 17 * HOUR_MS,
    async submitRows(rows, signal) {
      const logs = rows.map(({ key, message, level, timestampMs, metadata }) => ({
        key,
        message,
        level: LEVELS[level],
        timestamp: BigInt(timestampMs),
        metadata: { ...metadata },
      }));
      await client.submitLogs({ logs }, { signal });
    },
  };
}
