/** Work that a page may cancel by the id that it chose. A second run under an id takes the first one's place. */
export function createCancellableRuns() {
  const running = new Map<string, AbortController>();
  return {
    async run<Result>(id: string, work: (signal: AbortSignal) => Promise<Result>): Promise<Result> {
      const controller = new AbortController();
      running.set(id, controller);
      try {
        return await work(controller.signal);
      } finally {
        if (running.get(id) === controller) running.delete(id);
      }
    },
    cancel: (id: string): void => running.get(id)?.abort(),
    cancelAll(): void {
      for (const controller of running.values()) controller.abort();
    },
  };
}
