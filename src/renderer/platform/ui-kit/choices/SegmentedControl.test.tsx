import { act } from 'react';
import { expect, test, vi } from 'vitest';
import { mount } from '../../../../foundation/page/testing/mount.ts';
import { measureIndicator } from './measureIndicator.ts';
import { SegmentedControl, type SegmentedControlProps } from './SegmentedControl.tsx';

async function mountChoice(props: Omit<SegmentedControlProps<'a' | 'b'>, 'children'>) {
  const { container } = await mount(
    <SegmentedControl {...props}>
      <SegmentedControl.Item value="a">A</SegmentedControl.Item>
      <SegmentedControl.Item value="b">B</SegmentedControl.Item>
    </SegmentedControl>,
  );
  const chosen = () => container.querySelector('[aria-checked="true"]')?.textContent;
  const choose = (index: number) => act(async () => container.querySelectorAll('button')[index]!.click());
  return { container, chosen, choose };
}

test.each([
  ['keeps its own choice', { defaultValue: 'a' }, 'B'],
  ['leaves the choice to a caller that controls it', { value: 'a' }, 'A'],
  [
    'stays when the caller cancels',
    { defaultValue: 'a', onValueChange: (_, details) => details.cancel() },
    'A',
  ],
] satisfies [string, Omit<SegmentedControlProps<'a' | 'b'>, 'children'>, string][])(
  'a segmented control %s',
  async (_, props, wanted) => {
    const { chosen, choose } = await mountChoice(props);
    await choose(1);
    expect(chosen()).toBe(wanted);
  },
);

test('the highlight is hidden before it is measured, and fits its item in a scaled container', async () => {
  const { container } = await mountChoice({ defaultValue: 'b' });
  const track = container.querySelector<HTMLElement>('[role="radiogroup"]')!;
  expect(container.querySelector<HTMLElement>('.ui-segmented__indicator')!.hidden).toBe(true);

  // Half as large on the screen as laid out, inside a border of 1 px.
  const layOut = (element: HTMLElement, x: number, width: number) => {
    vi.spyOn(element, 'getBoundingClientRect').mockReturnValue(new DOMRect(x, 10, width / 2, 10));
    for (const [name, value] of Object.entries({
      offsetWidth: width,
      offsetHeight: 20,
      clientLeft: 1,
      clientTop: 0,
    })) {
      Object.defineProperty(element, name, { value });
    }
  };
  layOut(track, 100, 200);
  layOut(container.querySelectorAll('button')[1]!, 150, 80);
  expect(measureIndicator(track)).toEqual({ left: 99, top: 0, width: 80, height: 20 });
});
