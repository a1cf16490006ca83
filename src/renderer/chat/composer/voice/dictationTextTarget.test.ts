import { expect, test } from 'vitest';
import { DictationTextTarget } from './dictationTextTarget.ts';

test('dictated words stand behind those of a plain field, until they are final or dropped', () => {
  let text = 'Buy';
  const target = new DictationTextTarget({
    begin: (beginFrom) => beginFrom(text),
    write: (next) => void (text = next),
  });
  expect([target.commit('tea', true), text]).toEqual([false, 'Buy']);
  target.beginSession();
  target.commit('three', false);
  target.commit('tea', false);
  expect(text).toBe('Buy tea');
  target.revert();
  expect(text).toBe('Buy');
  target.beginSession();
  expect([target.commit('green tea', true), target.commit('more', true)]).toEqual([true, false]);
  expect(text).toBe('Buy green tea');
});
