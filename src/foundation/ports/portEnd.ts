import type { Value } from './value.ts';

export type Delivery = { kind: 'value'; value: Value; ends: readonly PortEnd[] } | { kind: 'closed' };

/** One end of a port, whoever holds it. What arrives waits until the holder takes it. */
export interface PortEnd {
  isOpen: boolean;
  peer: PortEnd | null;
  readonly waiting: Delivery[];
  /** Tells the holder that something has arrived. */
  wake: () => void;
}

const nobody = () => {};

export function createEndPair(): [PortEnd, PortEnd] {
  const make = (): PortEnd => ({ isOpen: true, peer: null, waiting: [], wake: nobody });
  const [one, other] = [make(), make()];
  one.peer = other;
  other.peer = one;
  return [one, other];
}

export function sendFrom(end: PortEnd, value: Value, ends: readonly PortEnd[]): void {
  if (end.isOpen && end.peer?.isOpen) arrive(end.peer, { kind: 'value', value, ends });
  else ends.forEach(closeEnd);
}

export function closeEnd(end: PortEnd): void {
  if (!end.isOpen) return;
  end.isOpen = false;
  end.wake = nobody;
  // Closes the ports that were on their way here, since nobody will take them.
  for (const delivery of end.waiting.splice(0))
    if (delivery.kind === 'value') delivery.ends.forEach(closeEnd);
  if (end.peer?.isOpen) arrive(end.peer, { kind: 'closed' });
}

/** The new holder finds all that its predecessor left waiting. */
export function holdEnd(end: PortEnd, wake: () => void): void {
  end.wake = wake;
  if (end.waiting.length > 0) wake();
}

export function leaveEnd(end: PortEnd): void {
  end.wake = nobody;
}

function arrive(end: PortEnd, delivery: Delivery): void {
  end.waiting.push(delivery);
  end.wake();
}
