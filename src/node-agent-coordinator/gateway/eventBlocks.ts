import { errorMessage } from '../../foundation/errors/errorText.ts';
import { isUnknownRecord } from '../../foundation/validate/records.ts';
import { echoChannel, type GatewayEvent } from '../../contracts/coordinator/gatewayWire.ts';
import type { LiveStream } from './liveStream.ts';
import { parseGatewayJson } from './vncAddress.ts';

/** Reads a block's event and hands it on. A bad event is dropped alone; of each kind only the first is logged. */
export function createEventDispatcher(deps: {
  subscriber(event: GatewayEvent): void;
  log(line: string): void;
}): (block: string, stream: LiveStream) => void {
  return (block, stream) => {
    const text = dataOf(block);
    if (text === undefined) return;
    const event = parseEvent(text, stream);
    if (!event) {
      if (++stream.dropped.malformedFrame === 1)
        deps.log(`gateway event dropped reason=malformed_frame length=${text.length}`);
      return;
    }
    try {
      if (event.channel === echoChannel) stream.takeEcho(event.payload);
      else deps.subscriber(event);
    } catch (error) {
      if (++stream.dropped.subscriberFailed === 1)
        deps.log(
          `gateway event dropped reason=subscriber_failed channel=${event.channel} error=${errorMessage(error)}`,
        );
    }
  };
}

const DATA = 'data:';

function dataOf(block: string): string | undefined {
  // Nearly every block is one line.
  if (!block.includes('\n')) return block.startsWith(DATA) ? block.slice(DATA.length).trim() : undefined;
  const lines = block.split('\n').filter((line) => line.startsWith(DATA));
  return lines.length === 0 ? undefined : lines.map((line) => line.slice(DATA.length).trim()).join('\n');
}

function parseEvent(text: string, { connection }: LiveStream): GatewayEvent | undefined {
  try {
    const value = parseGatewayJson(text, connection.vncProxy);
    if (!isUnknownRecord(value) || typeof value.channel !== 'string') return undefined;
    return { channel: value.channel, payload: value.payload };
  } catch {
    return undefined;
  }
}
