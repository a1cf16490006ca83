import { expect, test } from 'vitest';
import { mount } from '../../foundation/page/testing/mount.ts';
import { shellCovers } from '../platform/overlays/shellCovers.ts';
import { planFocusAfterRemoval } from './planFocusAfterRemoval.ts';

const nextFrame = () => new Promise(requestAnimationFrame);

test.each([
  { removed: 'first', wentTo: 'nowhere', next: 'second' },
  { removed: 'last', wentTo: 'nowhere', next: 'second' },
  { removed: 'first', wentTo: 'prompt', next: 'prompt' },
])('once the $removed row is removed and the user went to $wentTo, the focus is on: $next', async (given) => {
  await mount(
    <>
      {['first', 'second', 'last'].map((key) => (
        <button key={key} type="button" id={key} data-library-menu={key} />
      ))}
      <input id="prompt" />
    </>,
  );
  document.getElementById(given.removed)?.focus();
  const goOn = planFocusAfterRemoval(given.removed);
  shellCovers.settle('info-pane', true);
  goOn();
  await nextFrame();
  expect(document.activeElement?.id).toBe(given.removed);
  document.getElementById(given.wentTo)?.focus();
  shellCovers.settle('info-pane', false);
  await nextFrame();
  await nextFrame();
  expect(document.activeElement?.id).toBe(given.next);
});
