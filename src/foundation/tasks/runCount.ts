/** Knows whether any of its work is under way, for code that has to wait for the end. */
export interface RunCount {
  run<Result>(work: () => Promise<Result>): Promise<Result>;
  isRunning(): boolean;
}

export function createRunCount(): RunCount {
  let running = 0;
  return {
    async run(work) {
      running++;
      try {
        return await work();
      } finally {
        running--;
      }
    },
    isRunning: () => running > 0,
  };
}
