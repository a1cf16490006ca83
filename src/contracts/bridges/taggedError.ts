import type { FaultClass } from './faultReport.ts';

/** Name and message of the error by which the navigation ends a root that is being closed. */
const TAG = 'SkevRootClosed';
const CLOSING = 'closing root ';
const CLOSING_ROOT = /^closing root (\d+)$/;

/** The reason why a root was closed stands in the stack, in place of the error's own name and message. */
export type TaggedError =
  | { kind: 'closing'; id: number; errorClass: FaultClass }
  /** The error was made with a reason of its own. */
  | { kind: 'reason' }
  /** It looks like one of these, and doesn't hold what it should. */
  | { kind: 'mismatch'; mismatch: 'renamed' | 'closing_unparsed' | 'unrecognized' };

const CLASS_OF_NAME: Readonly<Record<string, FaultClass>> = {
  Error: 'error',
  TypeError: 'type_error',
  RangeError: 'range_error',
  ReferenceError: 'reference_error',
  SyntaxError: 'syntax_error',
  EvalError: 'eval_error',
  URIError: 'uri_error',
  AggregateError: 'aggregate_error',
};

const classInStack = (stack: string): FaultClass => {
  const name = /^\w+/.exec(stack)?.[0] ?? '';
  return Object.hasOwn(CLASS_OF_NAME, name) ? CLASS_OF_NAME[name]! : 'other';
};

/** Tells the framework's own errors from others, and what lies behind them. Null for any other error. */
export function classifyTaggedError({
  name,
  message,
  stack = '',
}: Pick<Error, 'name' | 'message' | 'stack'>): TaggedError | null {
  const id = CLOSING_ROOT.exec(message)?.[1];
  if (name !== TAG) return id === undefined ? null : { kind: 'mismatch', mismatch: 'renamed' };
  const heading = `${name}: `;
  if (id !== undefined && stack === heading + message)
    return { kind: 'closing', id: Number(id), errorClass: 'non_error' };
  if (id !== undefined && !stack.startsWith(heading))
    return { kind: 'closing', id: Number(id), errorClass: classInStack(stack) };
  if (stack.startsWith(`${heading}${message}\n`)) return { kind: 'reason' };
  const mismatch = message.startsWith(CLOSING) ? 'closing_unparsed' : 'unrecognized';
  return { kind: 'mismatch', mismatch };
}
