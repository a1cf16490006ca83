import { installInvariantReporter, TambInvariantViolation } from '../foundation/errors/invariant.ts';
import { createBufferedReporter } from '../foundation/log/bufferedReporter.ts';
import type { LogLevel, LogSink } from '../foundation/log/consoleLogSink.ts';
import { ignoreOutputErrors } from '../foundation/system/ignoreOutputErrors.ts';

export interface CrashReportContext {
  /** `fatal`: a process has ended, or never got to work. */
  level?: LogLevel | 'fatal';
  tags?: Readonly<Record<string, string>>;
  /** Texts without personal data, whose names end in ".sanitized.log". Others stay here. */
  attachments?: readonly { filename: string; data: string }[];
}

/** What went wrong in the host, for the people who can mend it. They never get the text of an error or message. */
export interface CrashReporter {
  captureMessage(message: string, context?: CrashReportContext): void;
  captureException(error: unknown, context?: CrashReportContext): void;
  setUser(user: { id: string } | null): void;
  setTag(key: string, value: string): void;
}

/** Works from the first moment on. */
export interface HostCrashReporter extends CrashReporter {
  /** The client first gets what was reported before it came. Null: nothing may leave, and nothing is held. */
  attach(client: CrashReporter | null): void;
}

/** Everything is also printed to the terminal. */
export function createCrashReporter(sink: LogSink): HostCrashReporter {
  const print = (message: string, { level = 'warn', tags }: CrashReportContext, error?: unknown) =>
    sink.log(null, {
      timestamp: Date.now(),
      level: level === 'fatal' ? 'error' : level,
      message,
      ...(error !== undefined && { error }),
      ...(tags && { metadata: tags }),
    });
  const calls = createBufferedReporter<[call: (to: CrashReporter) => void]>({
    capacity: 50,
    overflow: 'drop-newest',
    onReplayFailure: () => {},
  });
  return {
    attach: (client) => calls.install((call) => client && call(client)),
    captureMessage(message, context = {}) {
      print(message, context);
      calls.report((to) => to.captureMessage(message, context));
    },
    captureException(error, context = {}) {
      print('failure', { level: 'error', ...context }, error);
      // Already reported when it was thrown, even if it was caught.
      if (error instanceof TambInvariantViolation) return;
      calls.report((to) => to.captureException(error, context));
    },
    setUser: (user) => calls.report((to) => to.setUser(user)),
    setTag: (key, value) => calls.report((to) => to.setTag(key, value)),
  };
}

/** A fault in one part of the host must not close the windows. */
export function reportUncaught({ captureException }: CrashReporter): void {
  ignoreOutputErrors();
  installInvariantReporter(({ name, frame }) => {
    const violation = Object.assign(new Error(), { name, stack: `${name}\n    ${frame}` });
    captureException(violation, { tags: { origin: 'invariant' } });
  });
  process.on('uncaughtException', (error, origin) => captureException(error, { tags: { origin } }));
}
