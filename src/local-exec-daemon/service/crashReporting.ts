import { errorLogTag } from '../../foundation/errors/errorText.ts';

export interface DaemonCrashReporter {
  report(error: unknown, kind: string): void;
}

/** Its kind and where it was thrown. The message stays out: it may hold a command, or what one printed. */
export function describeCrash(error: unknown): string {
  const stack = error instanceof Error ? (error.stack ?? '').replace(error.message, '') : '';
  return [errorLogTag(error), ...stack.split('\n').filter((line) => /^ {4}at /.test(line))].join('\n');
}

/** Off unless the build names its environment and its release. */
export function initDaemonCrashReporting(
  { environment, release }: { environment: string | undefined; release: string | undefined },
  print: (line: string) => void,
): DaemonCrashReporter | undefined {
  if (!environment || !release) return undefined;
  return {
    // LATER(crash-reports): sent by the client that the host gets, and flushed before the exit.
    report(error, kind) {
      const tags = { 'tamb.process': 'local-exec-daemon', 'crash.kind': kind };
      print(JSON.stringify({ level: 'fatal', environment, release, tags, error: describeCrash(error) }));
    },
  };
}
