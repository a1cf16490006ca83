import { expect, test } from 'vitest';
import { cloneCardBodyGhost } from './cardGhost.ts';

function bodyWith(opacity: string) {
  const body = document.createElement('div');
  body.id = 'card';
  body.innerHTML = '<button id="save">Save</button>';
  body.style.opacity = opacity;
  document.body.append(body);
  return body;
}
const box = { top: 10, left: 20 };
const rectsOf = (body: Element, height = 40) => new Map([[body, new DOMRect(25, 30, 200, height)]]);

test('a card’s ghost takes the card’s place, but can’t be pressed and has no id', () => {
  const body = bodyWith('0.5');
  const ghost = cloneCardBodyGhost(body, box, rectsOf(body));
  expect(ghost).toMatchObject({ top: 20, left: 5, width: 200, opacity: 0.5 });
  expect(ghost?.element.matches('[aria-hidden="true"]') && ghost.element.inert).toBe(true);
  expect(ghost?.element.outerHTML).not.toContain('id="');
  expect(body.id).toBe('card');
});

test('an invisible card has no ghost', () => {
  const [clear, flat] = [bodyWith('0'), bodyWith('1')];
  expect(cloneCardBodyGhost(clear, box, rectsOf(clear))).toBeNull();
  expect(cloneCardBodyGhost(flat, box, rectsOf(flat, 0))).toBeNull();
});
