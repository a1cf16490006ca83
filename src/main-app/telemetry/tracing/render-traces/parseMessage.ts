import {
  RENDER_TRACE_VERSION,
  type RenderTrace,
  renderTrace,
} from '../../../../contracts/host/renderTrace.ts';
import { attemptSync } from '../../../../foundation/attemptSync.ts';
import { isUnknownRecord } from '../../../../foundation/validate/records.ts';

export type ParsedRenderTrace =
  | { kind: 'render' | 'boot'; trace: RenderTrace }
  | { kind: 'rejected'; reason: 'not-a-string' | 'not-json' | 'unsupported-version' | 'not-a-trace' };

/** Keeps only the fields that the trace format names. */
export function parseRenderTraceMessage(message: unknown): ParsedRenderTrace {
  if (typeof message !== 'string') return rejected('not-a-string');
  const read = attemptSync(() => JSON.parse(message) as unknown);
  if (!read.ok) return rejected('not-json');
  const isBoot = isUnknownRecord(read.value) && Object.hasOwn(read.value, 'boot');
  const given = isBoot ? (read.value as { boot: unknown }).boot : read.value;
  if (!isUnknownRecord(given) || given.version !== RENDER_TRACE_VERSION)
    return rejected('unsupported-version');
  const checked = renderTrace.check(given, []);
  const isAlone = !isBoot || Object.keys(read.value as object).length === 1;
  if (!checked.ok || !isAlone || isBoot !== (checked.value.root.kind === 'boot'))
    return rejected('not-a-trace');
  return { kind: isBoot ? 'boot' : 'render', trace: checked.value };
}

const rejected = (reason: (ParsedRenderTrace & { kind: 'rejected' })['reason']): ParsedRenderTrace => ({
  kind: 'rejected',
  reason,
});
