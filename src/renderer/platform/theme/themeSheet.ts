import { defaultTheme, type Theme } from './defaultTheme.ts';
import { scales } from './scales.ts';
import { syntaxSlotOf } from './syntaxPalette.ts';
import { tokenKey } from './tokenFamilies.ts';
import { deriveThemeToken, kebabCase, tokenVariable } from './tokenOps.ts';

/** The parts of a theme, with what stands before their names in a variable. */
const themeGroups: readonly { key: 'slots' | 'terminalAnsi' | 'tokens'; segment: string }[] = [
  { key: 'slots', segment: '' },
  { key: 'terminalAnsi', segment: 'terminal-ansi-' },
  { key: 'tokens', segment: '' },
];

const line = (name: string, value: string) => `  --mivren-${name}: ${value};`;

/** One rule that declares every variable of a theme. */
export function themeVariableSheet({
  selector = ':root',
  theme = defaultTheme,
}: {
  selector?: string;
  theme?: Theme;
} = {}): string {
  const lines = [`${selector} {`];
  for (const { key, segment } of themeGroups)
    for (const [name, definition] of Object.entries(theme[key]))
      lines.push(line(segment + kebabCase(name), deriveThemeToken(definition, theme)));
  for (const [category, slot] of Object.entries(syntaxSlotOf)) {
    const isSlot = tokenKey('syntax', category) === slot;
    lines.push(line(`syntax-${kebabCase(category)}`, isSlot ? theme.syntax[slot] : tokenVariable(slot)));
  }
  for (const { name, unit, steps } of scales)
    for (const [step, value] of steps) lines.push(line(`${name}-${kebabCase(step)}`, `${value}${unit}`));
  lines.push('}');
  return lines.join('\n');
}
