import { expect, test, vi } from 'vitest';
import { SidebarCollapse } from './SidebarCollapse.tsx';
import { mount } from '../../foundation/page/testing/mount.ts';

test('a section reopened while it is closing continues from its current height', async () => {
  const natural = 120;
  let between: number | null = null;
  vi.spyOn(HTMLElement.prototype, 'getBoundingClientRect').mockImplementation(function (this: HTMLElement) {
    return { height: between ?? ('collapsed' in this.dataset ? 0 : natural) } as DOMRect;
  });
  const heights: string[] = [];
  HTMLElement.prototype.animate = (frames) => {
    heights.push((frames as Keyframe[]).map(({ height }) => height).join(' to '));
    const cancel = () => {
      between = null;
    };
    return { cancel, addEventListener() {} } as unknown as Animation;
  };

  const view = (expanded: boolean) => <SidebarCollapse expanded={expanded}>Rows</SidebarCollapse>;
  const { container, render } = await mount(view(true));
  const box = container.firstElementChild!;
  await render(view(false));
  expect(box.hasAttribute('inert')).toBe(true);
  between = 70;
  await render(view(true));
  await render(view(true));
  expect(heights).toEqual(['120px to 0px', '70px to 120px']);
  expect([box.hasAttribute('inert'), box.hasAttribute('aria-hidden')]).toEqual([false, false]);
  Reflect.deleteProperty(HTMLElement.prototype, 'animate');
});
