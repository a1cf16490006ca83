import { darkTheme, type Theme } from './darkTheme.ts';
import { scales } from './scales.ts';
import { syntaxSlotOf } from './syntaxPalette.ts';
import { tokenKey } from './tokenFamilies.ts';
import { deriveThemeToken, kebabCase, type TokenDefinition, tokenVariable } from './tokenOps.ts';

type Variable = [name: string, value: string];

const variablesOf = (definitions: Readonly<Record<string, TokenDefinition>>, theme: Theme, prefix = '') =>
  Object.entries(definitions).map(
    ([key, definition]): Variable => [prefix + kebabCase(key), deriveThemeToken(definition, theme)],
  );

/** What a theme supplies: its slots, and the colours of terminals and of code. */
export const suppliedVariables = (theme: Theme): Variable[] => [
  ...variablesOf(theme.slots, theme),
  ...variablesOf(theme.terminalAnsi, theme, 'terminal-ansi-'),
  ...Object.entries(syntaxSlotOf).map(
    ([category, slot]): Variable => [
      `syntax-${kebabCase(category)}`,
      tokenKey('syntax', category) === slot ? theme.syntax[slot] : tokenVariable(slot),
    ],
  ),
];

/** What follows from the slots, and the scales. */
export const derivedVariables = (theme: Theme): Variable[] => [
  ...variablesOf(theme.tokens, theme),
  ...scales.flatMap(({ name, unit, steps }) =>
    steps.map(([step, value]): Variable => [`${name}-${kebabCase(step)}`, `${value}${unit}`]),
  ),
];

export const declarationOf = ([name, value]: Variable): string => `--mivren-${name}: ${value};`;

export const ruleOf = (selector: string, declarations: readonly string[]): string =>
  [`${selector} {`, ...declarations.map((declaration) => `  ${declaration}`), '}'].join('\n');

/** One rule that declares every variable of a theme. */
export const themeVariableSheet = ({ selector = ':root', theme = darkTheme } = {}): string =>
  ruleOf(selector, [...suppliedVariables(theme), ...derivedVariables(theme)].map(declarationOf));
