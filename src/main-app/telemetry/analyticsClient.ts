import { serviceOf } from '../../proto/serviceOf.ts';
import { AnalyticsMethods, ClientLogLevel, type EventData } from '../../proto/duzaziru/v1/analytics_pb.js';
import { type BackendClientDeps, createTambMivrenBackendClient } from '../accounts/backend/backendClient.ts';
import { mapValues } from '../../foundation/mapValues.ts';
import type { LogEntry } from './shipping/logEntry.ts';
import type { AdmittedFields } from './telemetry.ts';

const AnalyticsService = serviceOf('duzaziru.v1.AnalyticsService', AnalyticsMethods);

export const analyticsClient = (access: BackendClientDeps) =>
  createTambMivrenBackendClient(AnalyticsService, access);

/** The service files the entries of this app under this key. */
const DESKTOP_LOG_KEY = 'tamb-desktop';

const LEVELS = { info: ClientLogLevel.INFO, warn: ClientLogLevel.WARN, error: ClientLogLevel.ERROR };

/** The entry as the log takes it. */
export const buildLogEntry = ({ id, level, event, fields, timestampMs }: LogEntry) => ({
  level: LEVELS[level],
  message: event,
  metadata: { entry_id: id, ...mapValues(fields, String) },
  timestamp: BigInt(Math.round(timestampMs)),
  key: DESKTOP_LOG_KEY,
});

/** The entry as the analysis of what people do takes it. */
export const buildAnalyticsEvent = ({ id, event, fields, timestampMs }: LogEntry) => ({
  id,
  name: event,
  timestampMs: BigInt(Math.round(timestampMs)),
  eventData: toAnalyticsEventData(fields),
});

const toAnalyticsEventData = (fields: AdmittedFields) =>
  mapValues(fields, (value) => ({ data: eventDataOf(value) }));

function eventDataOf(value: string | number | boolean): EventData['data'] {
  switch (typeof value) {
    case 'string':
      return { case: 'stringValue', value };
    case 'number':
      return { case: 'doubleValue', value };
    default:
      return { case: 'boolValue', value };
  }
}
