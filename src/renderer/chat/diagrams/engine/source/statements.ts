import type { Direction } from '../geometry.ts';
import { type DiagramSource, syntaxErrorAt, type TrelkSyntaxError } from './syntaxError.ts';

export interface Statement {
  /** Trimmed, and never empty. */
  text: string;
  indent: number;
  error(reason?: string, position?: number): TrelkSyntaxError;
}

export interface Statements {
  /** The one that names the kind. */
  header: Statement;
  body: Statement[];
  title: string | undefined;
}

/** A semicolon ends a statement too, unless it is part of a label or of a character reference. */
export const UP_TO_SEMICOLON =
  /(?:"[^"]*"|@\{[^}]*\}|\[[^\]\n"]*\]|\([^)\n"]*\)|\{[^}\n"]*\}|\|[^|\n"]*\||[#&]\w+;|[^;\n])+/g;

const DESCRIPTIONS = /^[ \t]*acc(?:(?:Title|Descr)[ \t]*:.*|Descr[ \t]*\{[^}]*\})/gm;
const TITLE = /^title(?:\s*:\s*|\s+)(.+)/is;

/** Kinds in which `title` could be a name leave `hasTitle` off, and take their title from the front matter only. */
export function readStatements(
  source: DiagramSource,
  { pattern = /.+/g, hasTitle = false } = {},
): Statements {
  const text = source.text.replace(DESCRIPTIONS, (description) => ' '.repeat(description.length));
  const statements: Statement[] = [];
  let title: string | undefined;
  for (const { 0: written, index } of text.matchAll(pattern)) {
    const indent = written.search(/\S/);
    if (indent < 0) continue;
    const titled = hasTitle && TITLE.exec(written.trim())?.[1];
    if (titled) title = unquoted(titled);
    else
      statements.push({
        text: written.trim(),
        indent,
        error: (reason = 'Unknown statement', position = 0) =>
          syntaxErrorAt(source, index + indent + position, reason),
      });
  }
  const [header, ...body] = statements;
  if (!header || body.length === 0)
    throw syntaxErrorAt(source, text.trimEnd().length, 'The diagram is empty');
  return { header, body, title };
}

export const unquoted = (text: string): string => text.trim().replace(/^"([^"]*)"$/, '$1');

const DIRECTIONS: Record<string, Direction> = { TB: 'TB', TD: 'TB', BT: 'BT', LR: 'LR', RL: 'RL' };

/** Reads a `direction` statement, or a flowchart's header. */
export const directionOf = (text: string): Direction | undefined =>
  DIRECTIONS[/^(?:direction|graph|flowchart\S*)\s+(\w\w)$/i.exec(text)?.[1]?.toUpperCase() ?? ''];
