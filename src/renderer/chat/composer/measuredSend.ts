import type { Client } from '../../client/client.ts';
import type { SendReceipt } from '../../client/send/sendArgs.ts';

/** Call it at the key press, and give the result to the send: its measures count from here. */
export function measuredSend({ clock, sendAck, turnOutcome, renderStream }: Client) {
  // LATER(telemetry): a trace context, when sends are traced.
  const times = { enterEpochMs: clock.now(), enterPerfMs: clock.monotonicNow() };
  const onJournaled = (receipt: SendReceipt) => {
    renderStream.cancel(receipt.nonce);
    for (const measure of [sendAck, turnOutcome, renderStream]) measure.begin({ ...receipt, ...times });
  };
  return { trace: { enterEpochMs: times.enterEpochMs }, onJournaled };
}
