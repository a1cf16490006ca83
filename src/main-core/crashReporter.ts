import type { LogLevel, LogSink } from '../foundation/log/consoleLogSink.ts';
import { outliveReader } from '../foundation/system/outliveReader.ts';

export interface CrashReportContext {
  level?: LogLevel;
  tags?: Readonly<Record<string, string>>;
  attachments?: readonly { filename: string; data: string }[];
}

/** What went wrong in the host, for the people who can mend it. */
export interface CrashReporter {
  captureMessage(message: string, context?: CrashReportContext): void;
  captureException(error: unknown, context?: CrashReportContext): void;
  setUser(user: { id: string } | null): void;
  setTag(key: string, value: string): void;
}

/** For whoever looks at the terminal. */
export const createConsoleCrashReporter = (sink: LogSink): CrashReporter => ({
  captureMessage: (message, { level = 'warn', tags } = {}) =>
    sink.log(null, { timestamp: Date.now(), level, message, ...(tags && { metadata: tags }) }),
  captureException: (error, { level = 'error', tags } = {}) =>
    sink.log(null, {
      timestamp: Date.now(),
      level,
      message: 'failure',
      error,
      ...(tags && { metadata: tags }),
    }),
  setUser() {},
  setTag() {},
});

/** A fault in one corner must not take the windows with it. */
export function reportUncaught({ captureException }: CrashReporter): void {
  outliveReader();
  process.on('uncaughtException', (error, origin) => captureException(error, { tags: { origin } }));
}
