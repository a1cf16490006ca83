import { act } from 'react';
import { expect, onTestFinished, test } from 'vitest';
import { mount } from '../../foundation/page/testing/mount.ts';
import { useListWindow } from './useListWindow.ts';

test('only visible rows and a few more are drawn, and scrolling within a row redraws nothing', async () => {
  const scrollEl = document.body.appendChild(document.createElement('div'));
  onTestFinished(() => scrollEl.remove());
  Object.defineProperty(scrollEl, 'clientHeight', { value: 200 });
  let renders = 0;
  function List() {
    renders++;
    const { start, end } = useListWindow({ scrollEl, rowCount: 100, rowPitchPx: 20, leadingOffsetPx: 30 });
    return `${start} to ${end}`;
  }
  const { container } = await mount(<List />);
  const at = async (scrollTop: number) => {
    await act(async () => {
      scrollEl.scrollTop = scrollTop;
      scrollEl.dispatchEvent(new Event('scroll'));
    });
    return container.textContent;
  };
  expect(container.textContent).toBe('0 to 15');
  expect(await at(1030)).toBe('44 to 67');
  const rendersBefore = renders;
  expect([await at(1039), renders]).toEqual(['44 to 67', rendersBefore]);
  expect(await at(1900)).toBe('87 to 100');
});
