import { globSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { parseSync, Visitor } from 'vite';
import type { MessageSource } from '../../src/foundation/messages/defineMessages.ts';
import { messageIdOf } from './compileMessages.ts';

export const messagesFileName = 'messages.ts';

export interface EnglishText {
  id: string;
  text: string;
  context: string;
  /** The `messages.ts` that defines it, relative to `src`. */
  file: string;
}

export const messageFilesIn = (source: string): string[] =>
  globSync(`**/${messagesFileName}`, { cwd: source }).sort();

export function readEnglishTexts(source: string, files = messageFilesIn(source)): EnglishText[] {
  return files.flatMap((file) => {
    const path = join(source, file);
    return definitionsIn(path, readFileSync(path, 'utf8')).flatMap(({ sources }) => textsOf(sources, file));
  });
}

export const textsOf = (sources: Record<string, MessageSource>, file: string): EnglishText[] =>
  Object.values(sources).map((message) => ({ id: idOf(message), ...partsOf(message), file }));

interface Definition {
  start: number;
  end: number;
  sources: Record<string, MessageSource>;
}

/** The calls of `defineMessages` in a file. */
export function definitionsIn(file: string, code: string): Definition[] {
  const found: Definition[] = [];
  const visitor = new Visitor({
    CallExpression({ callee, arguments: [record], start, end }) {
      if (callee.type !== 'Identifier' || callee.name !== 'defineMessages' || !record) return;
      found.push({ start, end, sources: evaluate(file, code.slice(record.start, record.end)) });
    },
  });
  visitor.visit(parseSync(file, code).program);
  return found;
}

/** The texts have to be known without running the app, so nothing but constants is in reach here. */
function evaluate(file: string, expression: string): Record<string, MessageSource> {
  try {
    // oxlint-disable-next-line typescript/no-implied-eval -- our own constants, at a build
    return new Function(`'use strict'; return (${expression});`)() as Record<string, MessageSource>;
  } catch (cause) {
    throw new Error(`${file}: a message must be a constant string, or { text, context }`, { cause });
  }
}

const partsOf = (message: MessageSource) =>
  typeof message === 'string' ? { text: message, context: '' } : message;

export const idOf = (message: MessageSource) => {
  const { text, context } = partsOf(message);
  return messageIdOf(text, context);
};
