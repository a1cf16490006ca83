import { act } from 'react';
import { expect, test, vi } from 'vitest';
import { mount } from '../../../foundation/page/testing/mount.ts';
import { useSuggestionField } from './useSuggestionField.ts';

test('nobody is picked whom a late answer brings under the pointer', async () => {
  const pick = vi.fn();
  function List({ rows }: { rows: string[] }) {
    const keyOf = (row: string) => row;
    const { listProps, optionProps } = useSuggestionField({
      ...{ isOpen: true, setOpen() {}, rows, keyOf, onType() {}, onPick: pick },
    });
    return (
      <div {...listProps}>
        {rows.map((row) => (
          <p key={row} {...optionProps(row)} />
        ))}
      </div>
    );
  }
  const { container, render } = await mount(<List rows={['Design']} />);
  const onFirst = (type: string) =>
    act(async () => {
      const event = new MouseEvent(type, { bubbles: true, detail: type === 'click' ? 1 : 0 });
      container.querySelector('p')!.dispatchEvent(event);
    });
  await onFirst('mouseover');
  await onFirst('mousemove');
  await render(<List rows={['Kim', 'Design']} />);
  await onFirst('mouseover');
  await onFirst('click');
  expect(pick).not.toHaveBeenCalled();
  await onFirst('mousemove');
  await onFirst('click');
  expect(pick.mock.calls).toEqual([['Kim']]);
  // What the wheel brings was looked for.
  await onFirst('wheel');
  await onFirst('mouseover');
  await onFirst('click');
  expect(pick).toHaveBeenCalledTimes(2);
});
