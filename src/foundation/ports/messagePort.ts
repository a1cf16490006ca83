import type { Value } from './value.ts';
import { createPortPair, type Port } from './port.ts';

/** A page's scripts know ports only in the platform's own form. The given port then belongs to the returned one. */
export function toMessagePort(port: Port): MessagePort {
  const { port1, port2 } = new MessageChannel();
  port.onClosed(() => port2.postMessage(FAREWELL));
  hearOfClosing(port1);
  join(port, port2);
  return port1;
}

/** Not every browser tells one side of a port that the other has closed it, so a last message does. */
const FAREWELL = 'tamb:port-closed';

function hearOfClosing(port: MessagePort): void {
  let isTold = false;
  port.addEventListener('close', (event) => {
    if (isTold) event.stopImmediatePropagation();
    isTold = true;
  });
  port.addEventListener('message', (event) => {
    if (event.data !== FAREWELL) return;
    event.stopImmediatePropagation();
    port.dispatchEvent(new Event('close'));
  });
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
