import type { Channels, Sender } from '../../desktop-runtime/contract/channels.ts';
import type { Value } from '../../foundation/ports/value.ts';
import type { HostTransport } from '../../foundation/edge/declaration.ts';

/** Carries an edge over the page bridge. Events go wherever the host broadcasts them. */
export const hostInvokeTransport = <Facts>(
  channels: Pick<Channels, 'serve' | 'stop'>,
  senderFacts: (from: Sender, payload: Value) => Facts,
  broadcast: (channel: string, payload: unknown) => void,
): HostTransport<Facts> => ({
  handle: (channel, run) =>
    // The runtime refuses a result that is no plain data, which the caller then sees as a failed call.
    channels.serve(
      channel,
      async (from, payload) => (await run(senderFacts(from, payload), payload)) as Value,
    ),
  removeHandler: (channel) => channels.stop(channel),
  broadcast,
});
