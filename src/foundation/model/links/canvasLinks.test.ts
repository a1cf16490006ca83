import { expect, test } from 'vitest';
import { canvasLinkOf, parseCanvasWebLink } from './canvasLinks.ts';

const storeId = 'store-abcdefghijklmnopqrstuvwx';
const link = canvasLinkOf(storeId, 'beds');

test('a link leads to a canvas', () => {
  const locator = { kind: 'store', storeId, canvasId: 'beds' };
  expect(parseCanvasWebLink(` ${link}?from=mail `)?.locator).toEqual(locator);
});

test.each([
  link.replace('https', 'http'),
  link.replace('.example/', '.example:8443/'),
  link.replace('https://', 'https://me@'),
  link.replace('mivren', 'stranger'),
  `${link}/more`,
  link.replace(storeId, 'store-1'),
])('%s leads to no canvas', (other) => expect(parseCanvasWebLink(other)).toBeNull());
