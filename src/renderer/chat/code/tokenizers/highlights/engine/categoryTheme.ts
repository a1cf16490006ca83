import type { ThemeRegistration } from 'shiki/core';
import type { Category } from '../categories.ts';

const inDoctype = [
  '',
  'punctuation.definition.tag',
  'entity.name.tag',
  'entity.other.attribute-name',
  'string',
]
  .map((scope) => `meta.tag.metadata.doctype ${scope}`.trim())
  .join(', ');

/** The innermost scope of a token decides, and of its rules the longest. */
const scopeRules: readonly (readonly [Category, scopes: string])[] = [
  ['plain', 'meta.embedded, meta.template.expression, meta.interpolation, storage.modifier.import'],
  ['foreground', 'constant.character.escape.line-continuation'],
  ['comment', 'comment, markup.quote, meta.diff.header'],
  ['constant', 'constant, support.constant, variable.other.constant, variable.other.enummember'],
  ['function', 'entity.name.function, entity.name.command, support.function, meta.function-call.generic'],
  [
    'keyword',
    'keyword, keyword.operator.new, keyword.operator.expression, keyword.operator.word, keyword.operator.logical.python, constant.language, markup.heading, entity.name.section, punctuation.definition.list',
  ],
  ['keyword-declaration', 'storage'],
  ['link', 'markup.underline.link, string.other.link, meta.diff.range'],
  ['number', 'constant.numeric, keyword.other.unit'],
  [
    'operator',
    'keyword.operator, punctuation.separator.statement, punctuation.terminator.statement.semicolon.shell',
  ],
  ['property', 'variable.other.property, meta.object-literal.key, entity.name.section.toml'],
  [
    'punctuation-bracket',
    'meta.brace, punctuation.section, punctuation.definition.block, punctuation.definition.parameters, punctuation.definition.binding-pattern, punctuation.definition.section',
  ],
  [
    'punctuation-delimiter',
    'punctuation.separator, punctuation.terminator, punctuation.accessor, meta.group.toml, meta.group.double.toml',
  ],
  [
    'punctuation-special',
    'punctuation.definition.template-expression, punctuation.section.embedded, constant.character.format.placeholder',
  ],
  ['string', 'string, storage.type.string.python, markup.inline.raw'],
  ['string-escape', 'constant.character.escape'],
  ['tag', 'entity.name.tag, support.type.property-name'],
  ['tag-doctype', inDoctype],
  ['attribute', 'entity.other.attribute-name'],
  ['type', 'entity.name.type, entity.name.class, entity.other.inherited-class, support.type, support.class'],
  ['variable', 'variable, string.unquoted.argument, constant.other.option'],
  ['variable-language', 'variable.language'],
  ['variable-parameter', 'variable.parameter'],
  ['inserted', 'markup.inserted'],
  ['deleted', 'markup.deleted'],
];

const numberedColour = (index: number) => `#${String(index).padStart(6, '0')}`;

/** A theme whose colours are numbers, one for each category: the engine's colouring then tells the category. */
export const categoryTheme = {
  name: 'categories',
  fg: numberedColour(0),
  bg: '#FFFFFF',
  settings: [
    { settings: { foreground: numberedColour(0), background: '#FFFFFF' } },
    ...scopeRules.map(([, scope], index) => ({ scope, settings: { foreground: numberedColour(index) } })),
    { scope: 'markup.italic', settings: { fontStyle: 'italic' } },
    { scope: 'markup.bold, markup.heading', settings: { fontStyle: 'bold' } },
    { scope: 'markup.strikethrough', settings: { fontStyle: 'strikethrough' } },
  ],
} satisfies ThemeRegistration;

export const categoryOfColour = (colour = ''): Category =>
  scopeRules[Number(colour.slice(1))]?.[0] ?? 'plain';
