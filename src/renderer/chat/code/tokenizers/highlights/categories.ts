import { type CodeCategory, syntaxSlotOf } from '../../../../platform/theme/syntaxPalette.ts';
import { tokenVariable } from '../../../../platform/theme/tokenOps.ts';
import type { CodeLine, CodeToken } from '../tokenizer.ts';

/** The palette's entry for each category. `plain` is text that the grammar says nothing about. */
const paletteEntries = {
  plain: 'foreground',
  foreground: 'foreground',
  comment: 'comment',
  constant: 'constant',
  function: 'function',
  keyword: 'keyword',
  'keyword-declaration': 'keyword',
  link: 'link',
  number: 'number',
  operator: 'punctuation',
  property: 'property',
  'punctuation-bracket': 'punctuation',
  'punctuation-delimiter': 'punctuation',
  'punctuation-special': 'keyword',
  string: 'string',
  'string-escape': 'stringExpression',
  tag: 'tag',
  'tag-doctype': 'tag',
  attribute: 'attribute',
  type: 'type',
  variable: 'variable',
  'variable-language': 'languageVariable',
  'variable-parameter': 'parameter',
} as const satisfies Record<string, CodeCategory>;

/** The lines of a diff are green and red in every palette. */
export type Category = keyof typeof paletteEntries | 'inserted' | 'deleted';

/** A token that has no colour and no column yet. */
export interface LexedToken {
  content: string;
  category: Category;
  fontStyle?: number;
}

export type LexedLine = readonly LexedToken[];

export const recolour = (token: LexedToken, category: Category): LexedToken => ({ ...token, category });
export const isBlank = (token: LexedToken): boolean => token.content.trim() === '';
export const isKeyword = (token: LexedToken): boolean => token.category.startsWith('keyword');

/** CSS variables, so that a change of theme needs no new tokens. Undefined for the text's own colour. */
function colourOf(category: Category): string | undefined {
  if (category === 'inserted') return tokenVariable('textGreenPrimary');
  if (category === 'deleted') return tokenVariable('textRedPrimary');
  const slot = syntaxSlotOf[paletteEntries[category]];
  return slot === 'syntaxForeground' ? undefined : tokenVariable(slot);
}

/** Every token is an element, so the rest of a line that has this many stays plain. */
const MOST_TOKENS = 120;

/** Neighbours that look alike become one token, and blanks join the token before them. */
export function paintLine(line: LexedLine): CodeLine {
  const tokens: CodeToken[] = [];
  let col = 0;
  for (const lexed of line) {
    const isOverLimit = tokens.length >= MOST_TOKENS;
    const color = isOverLimit ? undefined : colourOf(lexed.category);
    const fontStyle = (!isOverLimit && lexed.fontStyle) || undefined;
    const last = tokens.at(-1);
    if (last && last.fontStyle === fontStyle && (last.color === color || isBlank(lexed)))
      last.content += lexed.content;
    else
      tokens.push({ content: lexed.content, col, ...(color && { color }), ...(fontStyle && { fontStyle }) });
    col += lexed.content.length;
  }
  return tokens.length > 0 ? tokens : [{ content: '', col: 0 }];
}
