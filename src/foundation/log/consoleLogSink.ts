import { redactErrorPaths } from '../errors/redactPaths.ts';
import { formatLogValue } from './formatLogValue.ts';

export type LogLevel = 'debug' | 'info' | 'warn' | 'error';

export interface LogContext {
  getPath(): readonly string[];
}

export interface LogRecord {
  /** Milliseconds since the epoch. */
  timestamp: number;
  level: LogLevel;
  message: string;
  context?: LogContext | Readonly<Record<string, unknown>>;
  metadata?: Readonly<Record<string, unknown>>;
  error?: unknown;
}

export interface ConsoleLogSinkOptions {
  includeTimestamp?: boolean;
  includeContextPath?: boolean;
  /** Stands before each line of a stack. */
  indent?: string;
  useColors?: boolean;
  console?: Pick<Console, 'log' | 'warn' | 'error'>;
}

export interface LogSink {
  log(logger: unknown, record: LogRecord): void;
}

const LEVELS = {
  debug: { stream: 'log', color: 90 },
  info: { stream: 'log', color: 36 },
  warn: { stream: 'warn', color: 33 },
  error: { stream: 'error', color: 31 },
} as const;

/** Turns records into the lines that a developer reads in the terminal. */
export function createConsoleLogSink({
  includeTimestamp = true,
  includeContextPath = true,
  indent = '    ',
  useColors = false,
  console: target = console,
}: ConsoleLogSinkOptions = {}): LogSink {
  const styled = (text: string, on: number, off: number) =>
    useColors ? `\u001b[${on}m${text}\u001b[${off}m` : text;
  const dimmed = (text: string) => styled(text, 2, 22);

  const contextPart = (context: LogRecord['context'], seen: Set<object>) => {
    if (!context) return [];
    if (!isLogContext(context)) return fieldsPart('context=', context, seen);
    const path = includeContextPath ? context.getPath() : [];
    return path.length > 0 ? [dimmed(`ctx=${path.join('/')}`)] : [];
  };
  const fieldsPart = (label: string, fields: LogRecord['metadata'], seen: Set<object>) =>
    fields && Object.keys(fields).length > 0 ? [dimmed(label) + formatLogValue(fields, seen)] : [];
  const stackLines = (error: unknown) => {
    const shown = redactErrorPaths(error);
    return (shown instanceof Error && shown.stack ? shown.stack.split('\n').slice(1) : [])
      .map((line) => line.trim())
      .filter((line) => line !== '')
      .map((line) => indent + dimmed(line));
  };

  return {
    log(_logger, { timestamp, level, message, context, metadata, error }) {
      if (!Object.hasOwn(LEVELS, level)) throw new Error(`Unhandled log level: ${level}`);
      const { stream, color } = LEVELS[level];
      const seen = new Set<object>();
      const parts = [
        ...(includeTimestamp ? [dimmed(new Date(timestamp).toISOString())] : []),
        styled(level.toUpperCase().padEnd(5), color, 39),
        level === 'error' ? styled(message, 1, 22) : message,
        ...contextPart(context, seen),
        ...fieldsPart('meta=', metadata, seen),
        ...(error === undefined ? [] : [dimmed('error=') + formatLogValue(error, seen)]),
      ];
      target[stream]([parts.join(' '), ...stackLines(error)].join('\n'));
    },
  };
}

const isLogContext = (context: object): context is LogContext =>
  'getPath' in context && typeof context.getPath === 'function';
