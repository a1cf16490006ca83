import { formatTraceparent, newTraceParent } from '../../../foundation/model/traceparent.ts';
import { isTracedPage } from '../../platform/navigation/renderTracing.ts';
import type { Client } from '../../client/client.ts';
import type { SendReceipt } from '../../client/send/sendArgs.ts';

/** Call it at the key press, and give the result to the send: its measures count from here. */
export function measureSend({ clock, sendAck, sendLatency, turnOutcome, renderStream }: Client) {
  const times = { enterEpochMs: clock.now(), enterPerfMs: clock.monotonicNow() };
  const parent = isTracedPage() ? newTraceParent() : null;
  const place = parent && {
    traceparent: formatTraceparent(parent),
    traceId: parent.traceId,
    spanId: parent.spanId,
  };
  const onJournaled = (receipt: SendReceipt) => {
    renderStream.cancel(receipt.nonce);
    for (const measure of [sendAck, sendLatency, turnOutcome, renderStream])
      measure.begin({ ...receipt, ...times, ...place });
  };
  const { enterEpochMs } = times;
  return {
    trace: { enterEpochMs, ...(place && { traceparent: place.traceparent }) },
    onJournaled,
  };
}
