import { createStackParser, type StackParser } from '@sentry/core';
import { nodeStackLineParser } from '@sentry/core/server';
import { errorClassOf } from '../../foundation/errors/errorText.ts';
import { stackLinesIn, stackLinesOf } from '../../foundation/errors/stackLines.ts';

const parse = createStackParser(nodeStackLineParser());

/** The library skips the first line, in which it expects the message. */
export const parseStackFrames: StackParser = (stack, skipLines, framesToPop) =>
  parse(['', ...stackLinesIn(stack)].join('\n'), skipLines, framesToPop);

const MOST_CAUSES = 5;

/** A message may hold lines that look like a stack. In the stack's text alone, they can't be told from real ones. */
export function withoutMessage(thrown: unknown, causes = MOST_CAUSES): unknown {
  if (!(thrown instanceof Error)) return thrown;
  const name = errorClassOf(thrown);
  const deeper = (inner: unknown) => (causes > 0 ? withoutMessage(inner, causes - 1) : undefined);
  return Object.assign(new Error('', { cause: deeper(thrown.cause) }), {
    name,
    stack: [name, ...stackLinesOf(thrown)].join('\n'),
    ...(thrown instanceof AggregateError && { errors: thrown.errors.map(deeper) }),
  });
}
