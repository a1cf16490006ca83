import { createStackParser, type StackParser } from '@sentry/core';
import { nodeStackLineParser } from '@sentry/core/server';

const parse = createStackParser(nodeStackLineParser());

/** Reads the lines that the engine wrote. A message may look like one of them, and stands before them. */
export const parseStackFrames: StackParser = (stack, skipLines, framesToPop) =>
  parse(engineLinesOf(stack).join('\n'), skipLines, framesToPop);

function engineLinesOf(stack: string): string[] {
  const lines = stack.split('\n');
  const lastOther = lines.findLastIndex((line) => !/^\s+at (?!\s)/.test(line));
  return lines.slice(lastOther + 1).filter((line) => /:\d+:\d+\)?$/.test(line));
}
