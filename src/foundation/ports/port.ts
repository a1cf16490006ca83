import type { Value } from './value.ts';
import { copyValue } from './crossingValue.ts';
import { createListeners, type Stop } from './listeners.ts';
import { closeEnd, createEndPair, holdEnd, leaveEnd, type PortEnd, sendFrom } from './portEnd.ts';

/**
 * One end of a line between two processes. Values arrive in order and wait until `start`. A port that is posted
 * to somebody belongs to the receiver. The other end hears of a close, also when its process dies.
 */
export interface Port {
  /** Dropped once either end has closed. */
  post(value: Value, ports?: Port[]): void;
  onValue(fn: (value: Value, ports: readonly Port[]) => void): Stop;
  onClosed(fn: () => void): Stop;
  start(): void;
  close(): void;
}

/** How to take the end out of each live port. */
const holders = new WeakMap<Port, () => PortEnd>();

export function createPortPair(): [Port, Port] {
  const [one, other] = createEndPair();
  return [openPort(one), openPort(other)];
}

export function openPort(end: PortEnd): Port {
  const values = createListeners<[Value, readonly Port[]]>();
  const closes = createListeners();
  let state: 'waiting' | 'started' | 'given-away' = 'waiting';
  let isDue = false;

  // Each delivery has a turn of its own, so that no post ever calls into its receiver.
  const wake = () => {
    if (isDue) return;
    isDue = true;
    queueMicrotask(() => {
      isDue = false;
      deliverNext();
    });
  };
  const deliverNext = () => {
    const [next] = end.waiting;
    if (!next || state === 'given-away' || (next.kind === 'value' && state === 'waiting')) return;
    end.waiting.shift();
    if (end.waiting.length > 0) wake();
    if (next.kind === 'value') values.tell(next.value, next.ends.map(openPort));
    else closes.tell();
  };

  const port: Port = {
    post(value, ports = []) {
      if (state === 'given-away') throw new TypeError('this port belongs to another holder');
      if (ports.includes(port)) throw new TypeError("a port can't carry itself");
      const copy = copyValue(value);
      sendFrom(end, copy, takeEnds(ports));
    },
    onValue: values.add,
    onClosed: closes.add,
    start() {
      if (state !== 'waiting') return;
      state = 'started';
      if (end.waiting.length > 0) wake();
    },
    close() {
      if (state !== 'given-away') closeEnd(end);
    },
  };
  holders.set(port, () => {
    state = 'given-away';
    holders.delete(port);
    leaveEnd(end);
    return end;
  });
  holdEnd(end, wake);
  return port;
}

/**
 * Takes the ends from the ports' present holders, who can't use them any more: either all of them or, with an error,
 * none.
 */
export function takeEnds(ports: readonly Port[]): PortEnd[] {
  const takes = ports.map((port) => {
    const take = holders.get(port);
    if (!take) throw new TypeError('only a port of the runtime that is still held here can be given away');
    return take;
  });
  if (new Set(takes).size < takes.length) throw new TypeError("a port can't be given away twice");
  return takes.map((take) => take());
}
