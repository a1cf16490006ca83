import { darkTheme, type Theme } from './darkTheme.ts';
import { lightTheme } from './lightTheme.ts';
import { declarationOf, derivedVariables, ruleOf, suppliedVariables } from './themeSheet.ts';

const EVERY_THEME = ':root, [data-theme]';

/** A slot either has a colour of its own, or follows another slot. */
const slotsOf = (theme: Theme, kind: 'own' | 'following'): string[] =>
  suppliedVariables(theme)
    .filter(([, value]) => value.startsWith('var(') === (kind === 'following'))
    .map(declarationOf);

/**
 * The text of `tokens.css`, which the build writes, so that no page computes a theme at its start. What follows from
 * slots is declared again on each element with `data-theme`, so that one part of a page can wear the other theme.
 */
export const tokensSheet = (): string =>
  [
    '/* Generated from darkTheme.ts, lightTheme.ts and scales.ts. Change those. */',
    '@layer reset, tokens, kit, app-kit, feature;',
    '@layer tokens {',
    ruleOf(EVERY_THEME, slotsOf(darkTheme, 'following')),
    ruleOf(':root, [data-theme="dark"]', slotsOf(darkTheme, 'own')),
    // A page that doesn't know its theme yet leaves this to the system.
    ruleOf('[data-theme="dark"]', ['color-scheme: dark;']),
    ruleOf('[data-theme="light"]', ['color-scheme: light;', ...slotsOf(lightTheme, 'own')]),
    ruleOf(EVERY_THEME, derivedVariables(darkTheme).map(declarationOf)),
    '}\n',
  ].join('\n');
