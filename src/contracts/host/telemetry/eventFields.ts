import { TELEMETRY_VOCABULARY, type TelemetryText } from '../../../foundation/log/telemetryValues.ts';
import { isKnownPluginId } from '../../../foundation/model/connectors/connectorSlugs.ts';
import { isOneOf } from '../../../foundation/validate/records.ts';
import type { Rule, Rules } from './reportShape.ts';

/** The names of events, each with every field that may leave and the form of its value. */
export type EventTable = Readonly<Record<`${typeof TELEMETRY_EVENT_PREFIX}.${string}`, Rules>>;

const TELEMETRY_EVENT_PREFIX = 'tamb';

/** What may be passed with an event of a table. */
export type EventFields<Fields extends Rules> = {
  readonly [Name in keyof Fields]?: (Fields[Name] extends Rule<infer T> ? T : never) | undefined;
};

export const {
  id,
  boundedToken: token,
  codeToken: failureCode,
  errorClass,
  errorTag,
  version,
} = TELEMETRY_VOCABULARY;

export const number = (value: unknown): value is number => Number.isFinite(value);

/** People name their own servers, so only connectors that everybody knows are named. */
export const connector = (value: unknown): value is TelemetryText =>
  isKnownPluginId(value) || isOneOf(['custom_http', 'custom_stdio', 'other'], value);

/** The tags of an error record. */
export const errorTags = {
  error_code: token,
  error_domain: token,
  error_retryable: token,
  aadsts: token,
  errno: token,
  http_status: token,
  leg: token,
  oauth_error: token,
  oauth_error_subtype: token,
  reason: token,
  stage: token,
  timeout_ms: token,
};
