import { expect, test } from 'vitest';
import { readLocale } from './locale.ts';

test.each([
  [{}, ['en-US'], 'US'],
  [{ LANG: 'C.UTF-8' }, ['en-US'], 'US'],
  [{ LANG: 'de_AT.UTF-8' }, ['de-AT'], 'AT'],
  [{ LANGUAGE: 'nb:sv_SE', LANG: 'nb_NO.UTF-8' }, ['nb', 'sv-SE', 'nb-NO'], 'NO'],
  [{ LC_ALL: 'pt_BR', LANG: 'en_US' }, ['pt-BR'], 'BR'],
  [{ LANG: 'en_US', LC_TIME: 'de_DE' }, ['en-US'], 'DE'],
  [{ LANGUAGE: 'fr', LANG: 'fr' }, ['fr'], 'US'],
  [{ LANG: 'sr_RS@latin' }, ['sr-RS'], 'RS'],
])('with %o, the languages are %s and the region is %s', (env, languages, region) => {
  const locale = readLocale(env);
  expect([locale.languages(), locale.region()]).toEqual([languages, region]);
});
