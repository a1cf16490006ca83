import { globSync, readFileSync } from 'node:fs';
import { basename, join } from 'node:path';
import { parseSync, type Plugin, Visitor } from 'vite';
import type { CompiledMessage } from '../../src/foundation/messages/compiledMessage.ts';
import type { MessageSource } from '../../src/foundation/messages/defineMessages.ts';
import { compileMessage, messageIdOf } from '../compileMessages.ts';
import { type CatalogName, catalogNames, catalogsOf } from './messageCatalogs.ts';
import { root } from './root.ts';

const fileName = 'messages.ts';
const call = 'defineMessages(';
const virtual = '\0messages:';

/**
 * Puts ids in the place of the texts that a folder's `messages.ts` defines, and gives the English catalogs as
 * `messages:host`, `messages:shell` and so on.
 */
export function messages({ source = join(root, 'src') } = {}): Plugin {
  return {
    name: 'messages',
    enforce: 'pre',
    resolveId(id) {
      const name = catalogNames.find((known) => id === `messages:${known}`);
      return name ? virtual + name : null;
    },
    load(id) {
      if (!id.startsWith(virtual)) return null;
      const name = id.slice(virtual.length) as CatalogName;
      const files = globSync(`**/${fileName}`, { cwd: source })
        .sort()
        .filter((file) => catalogsOf(file).includes(name))
        .map((file) => join(source, file));
      for (const file of files) this.addWatchFile(file);
      const catalog = JSON.stringify(Object.fromEntries(files.flatMap(readMessages)));
      // Engines read a long JSON text faster than the same record as code.
      return `export default JSON.parse(${JSON.stringify(catalog)});`;
    },
    transform: {
      filter: { code: call },
      handler(code, id) {
        const definitions = /\.tsx?$/.test(id) ? definitionsIn(id, code) : [];
        if (definitions.length === 0) return null;
        if (basename(id) !== fileName) this.error(`Texts are defined in a file called ${fileName}`);
        let result = code;
        for (const { start, end, sources } of definitions.reverse()) {
          const ids = Object.entries(sources).map(([name, message]) => [name, idOf(message)]);
          result = `${result.slice(0, start)}(${JSON.stringify(Object.fromEntries(ids))})${result.slice(end)}`;
        }
        return { code: result, map: null };
      },
    },
  };
}

interface Definition {
  start: number;
  end: number;
  sources: Record<string, MessageSource>;
}

function definitionsIn(file: string, code: string): Definition[] {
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
    return new Function(`'use strict'; return (${expression});`)() as Record<string, MessageSource>;
  } catch (cause) {
    throw new Error(`${file}: a message is a plain text, or a record of text and context`, { cause });
  }
}

const partsOf = (message: MessageSource) =>
  typeof message === 'string' ? { text: message, context: '' } : message;

const idOf = (message: MessageSource) => {
  const { text, context } = partsOf(message);
  return messageIdOf(text, context);
};

function readMessages(file: string): [string, CompiledMessage][] {
  const definitions = definitionsIn(file, readFileSync(file, 'utf8'));
  return definitions
    .flatMap(({ sources }) => Object.values(sources))
    .map((message) => {
      const { text } = partsOf(message);
      try {
        return [idOf(message), compileMessage(text)];
      } catch (cause) {
        throw new Error(`${file}: "${text}" is no message: ${(cause as Error).message}`, { cause });
      }
    });
}
