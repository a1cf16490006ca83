import { TELEMETRY_VOCABULARY } from '../../../../foundation/log/telemetryValues.ts';
import { isKeyOf } from '../../../../foundation/validate/records.ts';

type Rule = (value: unknown) => boolean;

const number: Rule = Number.isFinite;
const flag: Rule = (value) => typeof value === 'boolean';
const { id, boundedToken: token, codeToken: path, errorClass, version } = TELEMETRY_VOCABULARY;

/** Every attribute that may leave with a span or its resource, and the form of its value. */
const SPAN_ATTRIBUTES: Readonly<Record<string, Rule>> = {
  'service.name': token,
  'service.version': version,
  'os.type': token,
  'process.runtime.name': token,
  'process.runtime.version': version,
  'deployment.environment': token,
  app: token,
  app_version: version,
  track: token,
  arch: token,
  gpu_compositing: token,

  'rpc.system': token,
  'rpc.service': token,
  'rpc.method': token,
  'rpc.connect_rpc.error_code': errorClass,
  'tamb.rpc.request_streaming': flag,
  'tamb.rpc.bounded_at': token,
  'tamb.trace_window.duration_ms': number,
  'tamb.request_id': id,
  'tamb.session_id': id,

  'tamb.client_nonce': id,
  'tamb.conversation_id': id,
  'tamb.attempt': number,
  'tamb.ack_ms': number,
  'tamb.ack_outcome': token,
  'tamb.is_fork': flag,
  'tamb.attachment_count': number,

  root_kind: token,
  entrypoint_id: path,
  action: token,
  surface: token,
  absorbed_inputs: number,
  event: token,
  route: path,
  target_role: token,
  render_trace_id: id,
  closed_by: token,
  folded: number,
  dropped: number,
  last_commit_ms: number,
  commit_count: number,
  render_self_ms: number,
  'skev.sample_rate': number,
  presented_ms: number,
  dismissed_ms: number,
  fallback_shown: number,
  fallback_held: number,
  chunk_cold_count: number,
  chunk_cold_ms: number,
  preload_ms: number,
  entrypoint_errors: number,
  self_ms: number,
  component: number,
  phase: token,
  priority: token,
  is_capped: flag,
  measure_entrypoint_id: path,
  measure_surface: token,
  chunk: token,
  cached: flag,
  boundary: token,
  revealed: flag,
  held: flag,
  commit_class: token,
  input_delay_ms: number,
  processing_ms: number,
  blocking_ms: number,
  render_ms: number,
  style_and_layout_ms: number,
  scripts: number,
  cause: token,
  outcome: token,
  error_source: token,
  paths: number,
  policies: number,
};

export type SpanAttributes = Readonly<Record<string, unknown>>;

/** The attributes that may leave. A list may leave if each of its elements may or is absent. */
export const admittedAttributes = (given: SpanAttributes): [name: string, value: unknown][] =>
  Object.entries(given).filter(([name, value]) => {
    const isFit = isKeyOf(SPAN_ATTRIBUTES, name) ? SPAN_ATTRIBUTES[name] : undefined;
    if (!isFit || value === undefined) return false;
    return Array.isArray(value) ? value.every((one) => one == null || isFit(one)) : isFit(value);
  });

/** A span's name or the class of its failure; anything else becomes "other". */
export const admittedText = (text: string): string =>
  /^[\w./:-]{1,128}$/.test(text) || errorClass(text) ? text : 'other';
