import { expect, test } from 'vitest';
import { brandedCappedText, brandedIdList, TELEMETRY_VOCABULARY } from './telemetryValues.ts';

test.each<[keyof typeof TELEMETRY_VOCABULARY, string[], string[]]>([
  [
    'errorClass',
    ['TypeError', 'Error (ENOENT)'],
    ['', 'no such file', 'Error ENOENT', 'Error (a b)', 'Error\n'],
  ],
  ['version', ['7', 'v1.2.3', '1.2.3-beta.4', '1.2+5'], ['1.2.3.4.5', '1.2.', 'v', `1.2-${'x'.repeat(33)}`]],
  ['idList', ['[]', '["a","b:1"]'], ['["a",]', '["a b"]', '{}', '"a"']],
])('telemetry takes only well-formed values for %s', (form, fitting, unfit) => {
  expect([...fitting, ...unfit].filter((text) => TELEMETRY_VOCABULARY[form](text))).toEqual(fitting);
});

test('a list with the maximum number of the longest ids isn’t cut', () => {
  const ids = Array.from({ length: 25 }, () => 'x'.repeat(128));
  expect(JSON.parse(brandedIdList([...ids, 'not an id']) ?? '')).toEqual(ids);
});

test('a cut never splits a character', () => {
  expect(brandedCappedText('a🦊🦊', 2)).toBe('a🦊');
});
