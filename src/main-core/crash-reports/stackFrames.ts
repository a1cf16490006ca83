import { createStackParser, type StackParser } from '@sentry/core';
import { nodeStackLineParser } from '@sentry/core/server';
import { stackLinesIn } from '../../foundation/errors/stackLines.ts';

const parse = createStackParser(nodeStackLineParser());

export const parseStackFrames: StackParser = (stack, skipLines, framesToPop) =>
  parse(stackLinesIn(stack).join('\n'), skipLines, framesToPop);
