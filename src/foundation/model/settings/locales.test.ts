import { expect, test } from 'vitest';
import { isEuropeanPortugueseTag, isLocaleState, joinLocaleRegion, localeDirectionOf } from './locales.ts';

test.each([
  ['pt-AO', true],
  ['pt-pt', true],
  ['pt-Latn-CV', true],
  ['pt-BR', false],
  ['pt', false],
  ['pt-x-pt', false],
  ['es-PT', false],
])('%s is written as in Portugal: %s', (tag, isEuropean) => {
  expect(isEuropeanPortugueseTag(tag)).toBe(isEuropean);
});

test('a region is added only if it is in capitals and the language has none yet', () => {
  expect(joinLocaleRegion({ locale: 'pt', region: 'BR' })).toBe('pt-BR');
  expect(joinLocaleRegion({ locale: 'pt', region: 'br' })).toBe('pt');
  expect(joinLocaleRegion({ locale: 'zh-CN', region: 'TW' })).toBe('zh-CN');
});

test('asking for the direction of an unknown language throws', () => {
  expect(localeDirectionOf('ur')).toBe('rtl');
  expect(() => localeDirectionOf('xx')).toThrow('no locale row for xx');
});

test.each([
  [{ preference: 'system', resolved: 'pt-PT', systemLanguage: 'pt' }, true],
  [{ preference: 'xx', resolved: 'en' }, false],
  [{ preference: 'en', resolved: 'system' }, false],
  [{ preference: 'en', resolved: 'en', systemRegion: null }, false],
])('%j is a language state: %s', (value, isState) => {
  expect(isLocaleState(value)).toBe(isState);
});
