import { expect, test } from 'vitest';
import { joinByName } from './joinByName.ts';

test('a name in two tables is refused', () => {
  expect(joinByName('scripts', [{ ask: 1 }, undefined, { form: 2 }])).toEqual({ ask: 1, form: 2 });
  expect(() => joinByName('scripts', [{ ask: 1 }, { ask: 2 }])).toThrow('two scripts named "ask"');
});
