import { type OutlineItem, outlineOf } from '../../source/outline.ts';
import { readProperties } from '../../source/properties.ts';
import { readStatements, unquoted } from '../../source/statements.ts';
import type { DiagramSource } from '../../source/syntaxError.ts';

export interface KanbanCard {
  text: string;
  ticket: string | undefined;
  assigned: string | undefined;
  priority: string | undefined;
}

export interface KanbanColumn {
  name: string;
  cards: KanbanCard[];
}

/** A name in brackets, with or without an id before them. Any other text is the name itself. */
const BRACKETED = /^[^\s[(]*(?:\[+|\(+)(.*?)(?:\]+|\)+)$/s;

function cardOf(written: string): KanbanCard {
  const [, name = '', body = ''] = /^(.*?)\s*(?:@\{([^}]*)\}\s*)?$/s.exec(written) ?? [];
  const properties = readProperties(body);
  return {
    text: properties.get('label') ?? unquoted(BRACKETED.exec(name)?.[1] ?? name),
    ticket: properties.get('ticket'),
    assigned: properties.get('assigned'),
    priority: properties.get('priority'),
  };
}

export function parseKanban(source: DiagramSource): KanbanColumn[] {
  const { body } = readStatements(source, { pattern: /(?:@\{[^}]*\}|.)+/g });
  const cardsIn = (items: readonly OutlineItem[]): KanbanCard[] =>
    items.flatMap(({ statement, children }) => [cardOf(statement.text), ...cardsIn(children)]);
  // Icons and classes would need the author's own style sheets.
  return outlineOf(body.filter(({ text }) => !text.startsWith('::'))).map(({ statement, children }) => ({
    name: cardOf(statement.text).text,
    cards: cardsIn(children),
  }));
}
