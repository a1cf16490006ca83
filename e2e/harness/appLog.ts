/** What host, coordinator, pages and cloud have said, in order. */
export interface AppLog {
  add(source: string, line: string): void;
  text(): string;
}

export function createAppLog(): AppLog {
  const began = performance.now();
  const lines: string[] = [];
  return {
    add(source, line) {
      const seconds = ((performance.now() - began) / 1000).toFixed(3);
      lines.push(`${seconds.padStart(7)} ${source.padEnd(5)} ${line}`);
    },
    text: () => lines.join('\n'),
  };
}
