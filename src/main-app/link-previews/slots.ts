/** Runs a task when a slot is free. Whether it can wait is asked whenever one frees, since that may change. */
export type RunInSlot = <T>(task: () => Promise<T>, canWait?: () => boolean) => Promise<T>;

export function createSlots(count: number): RunInSlot {
  const waiting: { start(): void; canWait(): boolean }[] = [];
  let free = count;
  return async (task, canWait = () => false) => {
    if (free > 0) free--;
    else await new Promise<void>((start) => waiting.push({ start, canWait }));
    try {
      return await task();
    } finally {
      const urgent = waiting.findIndex((one) => !one.canWait());
      const [next] = waiting.splice(Math.max(0, urgent), 1);
      if (next) next.start();
      else free++;
    }
  };
}
