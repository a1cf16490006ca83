import type { RenderTrace } from '../../../../contracts/host/renderTrace.ts';
import { encodeSpans } from '../otlp/encodeSpans.ts';
import { postSpans, type SpanPost } from '../otlp/postSpans.ts';
import type { SpanAttributes } from '../otlp/spanAttributes.ts';
import { describeRoot, renderTraceToOtlpSpans } from './traceSpans.ts';

export interface TraceSubmission {
  /**
   * What the trace says about the app. It names neither installation nor session, since the account's token goes along.
   */
  resource: SpanAttributes;
  trace: RenderTrace;
}

export type SubmitTrace = (submission: TraceSubmission, signal: AbortSignal) => Promise<void>;

const SCOPE = { name: 'skev-render-trace' };

export const createOtlpTraceUpload =
  ({
    serviceName,
    settled,
    ...post
  }: SpanPost & { serviceName: string; settled(): Promise<void> }): SubmitTrace =>
  async ({ resource, trace }, signal) => {
    const spans = renderTraceToOtlpSpans(trace, describeRoot(trace.root));
    await settled();
    signal.throwIfAborted();
    const body = encodeSpans({ 'service.name': serviceName, ...resource }, [{ scope: SCOPE, spans }]);
    await postSpans(post, body, signal);
  };
