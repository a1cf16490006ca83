/** The colours of code that a theme supplies. */
export type SyntaxSlot =
  | 'syntaxBackground'
  | 'syntaxForeground'
  | 'syntaxComment'
  | 'syntaxConstant'
  | 'syntaxFunction'
  | 'syntaxKeyword'
  | 'syntaxLink'
  | 'syntaxNumber'
  | 'syntaxParameter'
  | 'syntaxPunctuation'
  | 'syntaxString'
  | 'syntaxStringExpression';

export type SyntaxSlots = Readonly<Record<SyntaxSlot, string>>;

export const syntaxSlotOf = {
  background: 'syntaxBackground',
  foreground: 'syntaxForeground',
  comment: 'syntaxComment',
  constant: 'syntaxConstant',
  function: 'syntaxFunction',
  keyword: 'syntaxKeyword',
  link: 'syntaxLink',
  number: 'syntaxNumber',
  parameter: 'syntaxParameter',
  punctuation: 'syntaxPunctuation',
  string: 'syntaxString',
  stringExpression: 'syntaxStringExpression',
  tag: 'syntaxKeyword',
  languageVariable: 'syntaxKeyword',
  attribute: 'syntaxParameter',
  property: 'syntaxForeground',
  variable: 'syntaxForeground',
  class: 'syntaxConstant',
  type: 'syntaxConstant',
  constantVariable: 'syntaxConstant',
} as const satisfies Record<string, SyntaxSlot>;

export type CodeCategory = keyof typeof syntaxSlotOf;
