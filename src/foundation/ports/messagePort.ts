import type { Port } from '../../desktop-runtime/contract/ports.ts';
import type { Value } from '../../desktop-runtime/contract/values.ts';
import { createPortPair } from './port.ts';

/** A page's scripts know ports only in the platform's own form. The given port then belongs to the returned one. */
export function toMessagePort(port: Port): MessagePort {
  const { port1, port2 } = new MessageChannel();
  join(port, port2);
  return port1;
}

function fromMessagePort(given: MessagePort): Port {
  const [ours, theirs] = createPortPair();
  join(theirs, given);
  return ours;
}

function join(port: Port, platformPort: MessagePort): void {
  platformPort.onmessage = ({ data, ports }: MessageEvent<Value>) =>
    port.post(data, ports.map(fromMessagePort));
  platformPort.addEventListener('close', () => port.close());
  port.onValue((value, ports) => {
    const given = ports.map(toMessagePort);
    platformPort.postMessage(value, given);
  });
  port.onClosed(() => platformPort.close());
  port.start();
}
