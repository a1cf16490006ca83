import { expect, test, vi } from 'vitest';
import { mount } from '../../../foundation/page/testing/mount.ts';
import { followView } from './viewFocus.ts';

const computer = { agentId: 'wren', overviewTab: 'computer' } as const;

test.each([
  ['goes on to a section that loads late', false, 'section'],
  ['stays where somebody has moved it meanwhile', true, 'elsewhere'],
])('the focus %s', async (_, isMoved, focused) => {
  const { container } = await mount(
    <>
      <div id="scroller">
        <div data-view="overview" />
      </div>
      <button type="button" id="elsewhere" />
    </>,
  );
  const view = container.querySelector<HTMLElement>('[data-view]')!;
  followView(view, null, computer);
  expect(document.activeElement?.id).toBe('scroller');
  if (isMoved) container.querySelector('button')!.focus();
  // Notified of the section after the pane was.
  const noticed = vi.fn();
  new MutationObserver(noticed).observe(view, { childList: true });
  view.append(
    Object.assign(document.createElement('section'), { id: 'section', className: 'tamb-computer-preview' }),
  );
  await vi.waitFor(() => expect(noticed).toHaveBeenCalled());
  expect(document.activeElement?.id).toBe(focused);
});
