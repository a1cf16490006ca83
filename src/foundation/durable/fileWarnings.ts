import { createConsoleLogSink } from '../log/consoleLogSink.ts';

const sink = createConsoleLogSink({ useColors: process.stderr.isTTY });

/** Logs a warning about the app's own files and settings. */
export const reportDesktopDurableFileLine = (line: string): void =>
  sink.log(null, { timestamp: Date.now(), level: 'warn', message: line });
