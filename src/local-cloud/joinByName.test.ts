import { expect, test } from 'vitest';
import { joinByName } from './joinByName.ts';

test('two scripts with the same first word are refused', () => {
  expect(joinByName('scripts', [{ ask: 1 }, undefined, { form: 2 }])).toEqual({ ask: 1, form: 2 });
  expect(() => joinByName('scripts', [{ ask: 1 }, { ask: 2 }])).toThrow('two scripts named "ask"');
});
