/** What a stream has yet to send. It also ends when the caller goes away. */
export interface FrameQueue<Frame> {
  push(...frames: Frame[]): void;
  end(): void;
  all(): AsyncIterable<Frame>;
}

export function createFrameQueue<Frame>(signal: AbortSignal): FrameQueue<Frame> {
  const waiting: Frame[] = [];
  let hasEnded = false;
  let wake = () => {};
  const end = () => {
    hasEnded = true;
    wake();
  };
  signal.addEventListener('abort', end, { once: true });
  return {
    push(...frames) {
      waiting.push(...frames);
      wake();
    },
    end,
    async *all() {
      while (!hasEnded || waiting.length > 0) {
        const frame = waiting.shift();
        if (frame) yield frame;
        else await new Promise<void>((resolve) => (wake = resolve));
      }
    },
  };
}
