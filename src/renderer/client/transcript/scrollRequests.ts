import { type CellView, createCell } from '../../../foundation/resources/cell.ts';

interface Request<Target> {
  sequence: number;
  target: Target;
}

/** Asks the chats to scroll somewhere. Each acts once on a request, and on none that is older than itself. */
export interface ScrollRequestClaim<Target> {
  snapshots: CellView<Request<Target> | null>;
  request(target: Target): void;
  /** Answers whether the chat is to act now. */
  claim(planeKey: string, isMeant: (target: Target) => boolean): boolean;
  reset(): void;
}

export function createScrollRequestClaim<Target>(): ScrollRequestClaim<Target> {
  const current = createCell<Request<Target> | null>(null, { name: 'scroll-requests' });
  const seen = new Map<string, number>();
  let sequence = 0;
  return {
    snapshots: current,
    request: (target) => current.set({ sequence: ++sequence, target }),
    claim(planeKey, isMeant) {
      const last = seen.get(planeKey);
      const request = current.get();
      if (last === undefined) seen.set(planeKey, sequence);
      if (last === undefined || !request || request.sequence <= last || !isMeant(request.target))
        return false;
      seen.set(planeKey, request.sequence);
      return true;
    },
    reset() {
      sequence = 0;
      seen.clear();
      current.set(null);
    },
  };
}
