import { existsSync, readFileSync, renameSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Plugin } from 'vite';
import { tokensSheet } from '../../src/renderer/platform/theme/tokensSheet.ts';
import { root } from './root.ts';

const file = join(root, 'src/renderer/platform/theme/tokens.css');

/** Writes the pages' variables from the theme's code. In one step, since another build may be reading them. */
export function generateThemeTokens(): void {
  const text = tokensSheet();
  if (existsSync(file) && readFileSync(file, 'utf8') === text) return;
  const fresh = `${file}.${process.pid}`;
  writeFileSync(fresh, text);
  renameSync(fresh, file);
}

export const themeTokens = (): Plugin => ({ name: 'theme-tokens', buildStart: generateThemeTokens });
