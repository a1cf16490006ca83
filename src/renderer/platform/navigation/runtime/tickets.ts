export interface Ticket {
  readonly number: number;
  /** Aborts when a newer ticket was taken for the surface, or its open was cancelled. */
  readonly signal: AbortSignal;
  isCurrent(): boolean;
}

/** When several links open on one surface at the same time, the newest wins. */
export interface SurfaceTickets {
  take(surface: string): Ticket;
  cancel(surface: string): void;
}

export function createSurfaceTickets(): SurfaceTickets {
  const current = new Map<string, AbortController>();
  let count = 0;
  const cancel = (surface: string) => {
    const controller = current.get(surface);
    current.delete(surface);
    controller?.abort();
  };
  return {
    cancel,
    take(surface) {
      cancel(surface);
      const controller = new AbortController();
      current.set(surface, controller);
      const isCurrent = () => current.get(surface) === controller;
      return { number: ++count, signal: controller.signal, isCurrent };
    },
  };
}
