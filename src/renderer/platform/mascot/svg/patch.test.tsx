import { expect, test } from 'vitest';
import { element } from './element.ts';
import { patchSvg } from './patch.ts';

const frame = (cx: number, extra: 'circle' | 'ellipse' = 'circle') =>
  element('svg', { width: 10 }, [element('g', {}, [element(extra, { cx, fill: 'red' })])]);

test('a frame that only moves things keeps the elements; another structure rebuilds them', () => {
  const host = document.createElement('span');
  patchSvg(host, frame(1));
  const circle = host.querySelector('circle');
  patchSvg(host, frame(2.00001));
  expect(host.querySelector('circle')).toBe(circle);
  expect(circle?.getAttribute('cx')).toBe('2');

  // The same attributes on another element are another drawing.
  patchSvg(host, frame(2, 'ellipse'));
  expect(host.innerHTML).toContain('ellipse');

  host.replaceChildren();
  patchSvg(host, frame(3, 'ellipse'));
  expect(host.querySelector('ellipse')?.getAttribute('cx')).toBe('3');
});
