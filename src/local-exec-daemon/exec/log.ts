import { createConsoleLogSink, type LogLevel } from '../../foundation/log/consoleLogSink.ts';

const sink = createConsoleLogSink();

const at = (level: LogLevel) => (message: string, metadata?: Record<string, string | number>) =>
  sink.log(undefined, { timestamp: Date.now(), level, message, ...(metadata && { metadata }) });

/** Takes no error objects on purpose: those of a process hold its command and output. */
export const log = { info: at('info'), warn: at('warn') };
