import { isTambUpdateTrack, type UpdateTrack } from '../../contracts/host/updateStatus.ts';
import { attemptSync } from '../../foundation/attemptSync.ts';
import { TELEMETRY_VOCABULARY } from '../../foundation/log/telemetryValues.ts';
import { isWholeNumberIn } from '../../foundation/validate/bounded.ts';
import { isKeyOf, isOneOf, isUnknownRecord } from '../../foundation/validate/records.ts';
import {
  isPhase,
  levelOf,
  PHASE_PREFIX,
  type RowFailure,
  type RowLevel,
  reasonOf,
  SIGNALS,
  type SkevReliabilitySignal,
  signalOf,
} from './signals.ts';

/** Which app ran. It identifies neither the computer nor the account. */
export interface SkevIdentity {
  app: string;
  appVersion: string;
  /** In milliseconds since the epoch. */
  appBuiltAt?: number | undefined;
  track: UpdateTrack;
  platform: string;
  arch: string;
  /** Random, and used for nothing else. */
  installId: string;
}

export type RowMetadata = Readonly<Record<string, string>>;

export interface ReliabilityRow {
  key: typeof ROW_KEY;
  message: typeof ROW_EVENT;
  level: RowLevel;
  timestampMs: number;
  metadata: RowMetadata;
}

const ROW_KEY = 'skev';
const ROW_EVENT = 'tamb.skev_reliability';
const LEVELS = ['info', 'warn', 'error'] as const;
const APP_ID = /^[a-z][a-z0-9-]{1,63}$/;

export interface RowContext {
  sessionId: string;
  identity: SkevIdentity;
  gpuCompositing: string;
  rowId: string;
}

export function rowMetadataOf(event: SkevReliabilitySignal, context: RowContext): RowMetadata {
  const { identity, sessionId, gpuCompositing, rowId } = context;
  const { kind, phases = {}, ...fields } = event;
  return {
    skev_app: identity.app,
    app_version: identity.appVersion,
    ...(Number.isSafeInteger(identity.appBuiltAt) && { app_built_at: String(identity.appBuiltAt) }),
    track: identity.track,
    platform: identity.platform,
    arch: identity.arch,
    gpu_compositing: gpuCompositing,
    skev_signal: kind,
    skev_reason: reasonOf(event),
    skev_session_id: sessionId,
    skev_install_id: identity.installId,
    skev_row_id: rowId,
    ...Object.fromEntries(Object.entries(fields).map(([name, value]) => [name, String(value)])),
    ...Object.fromEntries(
      Object.entries(phases).map(([phase, durationMs]) => [`${PHASE_PREFIX}${phase}`, String(durationMs)]),
    ),
  };
}

export type ParsedRow =
  | {
      ok: true;
      event: SkevReliabilitySignal;
      sessionId: string;
      identity: SkevIdentity;
      gpuCompositing: string;
      rowId: string;
      atMs: number;
    }
  | { ok: false; reason: RowFailure; app?: string; appVersion?: string };

const REQUIRED = [
  ...['skev_app', 'app_version', 'track', 'platform', 'arch', 'gpu_compositing', 'skev_signal'],
  ...['skev_reason', 'skev_session_id', 'skev_install_id', 'skev_row_id'],
] as const;
type RequiredKey = (typeof REQUIRED)[number];

/** Only what this accepts is written down, and leaves. */
export function parseSkevReliabilityRow(
  metadata: Readonly<Record<string, unknown>>,
  atMs: number,
): ParsedRow {
  const { token, version } = {
    token: TELEMETRY_VOCABULARY.boundedToken,
    version: TELEMETRY_VOCABULARY.version,
  };
  const textOf = (value: unknown) => (typeof value === 'string' ? value : undefined);
  const [app, appVersion] = [textOf(metadata.skev_app), textOf(metadata.app_version)];
  const failed = (reason: RowFailure): ParsedRow => ({
    ok: false,
    reason,
    ...(app !== undefined && APP_ID.test(app) && { app }),
    ...(appVersion !== undefined && version(appVersion) && { appVersion }),
  });

  if (REQUIRED.some((key) => textOf(metadata[key]) === undefined)) return failed('missing_field');
  const row = metadata as Record<RequiredKey, string>;
  if (!APP_ID.test(row.skev_app)) return failed('bad_app_id');
  if (!isKeyOf(SIGNALS, row.skev_signal)) return failed('bad_signal');
  if (!isTambUpdateTrack(row.track)) return failed('bad_enum');
  const ids = [row.skev_session_id, row.skev_install_id, row.skev_row_id];
  if (!ids.every((id) => TELEMETRY_VOCABULARY.id(id))) return failed('bad_id');
  if (!isWholeNumberIn(atMs, 0)) return failed('bad_number');

  const rebuilt = rebuildEvent(row.skev_signal, metadata);
  if (typeof rebuilt === 'string') return failed(rebuilt);
  const builtAt = Number(metadata.app_built_at);
  return {
    ok: true,
    event: rebuilt,
    sessionId: row.skev_session_id,
    identity: {
      app: row.skev_app,
      appVersion: version(row.app_version) ? row.app_version : 'unknown',
      ...(isWholeNumberIn(builtAt, 1, atMs) && { appBuiltAt: builtAt }),
      track: row.track,
      platform: token(row.platform) ? row.platform : 'unknown',
      arch: token(row.arch) ? row.arch : 'unknown',
      installId: row.skev_install_id,
    },
    gpuCompositing: token(row.gpu_compositing) ? row.gpu_compositing : 'unknown',
    rowId: row.skev_row_id,
    atMs,
  };
}

function rebuildEvent(
  kind: SkevReliabilitySignal['kind'],
  metadata: Readonly<Record<string, unknown>>,
): SkevReliabilitySignal | RowFailure {
  const event: Record<string, unknown> = { kind };
  for (const [name, field] of Object.entries(signalOf(kind).fields)) {
    const written = metadata[name];
    if (typeof written !== 'string') return 'missing_field';
    const value = field.parse(written);
    if (value === undefined) return field.failure;
    event[name] = value;
  }
  const phases: Record<string, number> = {};
  for (const [key, written] of Object.entries(metadata)) {
    if (!key.startsWith(PHASE_PREFIX)) continue;
    const phase = key.slice(PHASE_PREFIX.length);
    if (!isPhase(phase)) return 'bad_enum';
    if (typeof written !== 'string' || !/^\d{1,9}$/.test(written)) return 'bad_number';
    phases[phase] = Number(written);
  }
  return { ...event, ...(Object.keys(phases).length > 0 && { phases }) } as SkevReliabilitySignal;
}

/** Undefined when the event holds a value that isn't allowed. */
export function reliabilityRowOf(
  event: SkevReliabilitySignal,
  context: RowContext,
  atMs: number,
): ReliabilityRow | undefined {
  const parsed = parseSkevReliabilityRow(rowMetadataOf(event, context), atMs);
  if (!parsed.ok) return undefined;
  // Rebuilt from what was accepted, so that nothing else comes along.
  const metadata = rowMetadataOf(parsed.event, parsed);
  return { key: ROW_KEY, message: ROW_EVENT, level: levelOf(parsed.event), timestampMs: atMs, metadata };
}

/** Undefined for a line that is damaged or no row. */
export function readRowLine(line: string): ReliabilityRow | undefined {
  const read = attemptSync(() => JSON.parse(line) as unknown);
  if (!read.ok || !isUnknownRecord(read.value)) return undefined;
  const { key, message, level, timestampMs, metadata } = read.value;
  const isRow =
    key === ROW_KEY &&
    message === ROW_EVENT &&
    isOneOf(LEVELS, level) &&
    isUnknownRecord(metadata) &&
    parseSkevReliabilityRow(metadata, Number(timestampMs)).ok;
  return isRow ? (read.value as unknown as ReliabilityRow) : undefined;
}
