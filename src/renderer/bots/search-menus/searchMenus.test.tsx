import { act } from 'react';
import { expect, test, vi } from 'vitest';
import { mount } from '../../../foundation/page/testing/mount.ts';
import { ItemSearchMenuLive } from './liveSearchMenus.tsx';

test('a person who is added elsewhere keeps their place in an open menu, and isn’t added again', async () => {
  const add = vi.fn();
  const menuOf = (names: string[]) => (
    <ItemSearchMenuLive
      defaultOpen
      items={names}
      getKey={(name) => name}
      getLabel={(name) => name}
      render={(name) => name}
      search={() => names}
      label="Add people"
      searchLabel="Search people"
      onSelect={add}
      trigger={<button type="button">Add people</button>}
    />
  );
  const rows = () => [...document.querySelectorAll<HTMLElement>('[role="option"]')];
  const { render } = await mount(menuOf(['Ines', 'Tomas']));
  await render(menuOf(['Tomas']));
  expect(rows().map(({ textContent }) => textContent)).toEqual(['Ines', 'Tomas']);
  await act(async () => rows()[0]!.click());
  expect(add).not.toHaveBeenCalled();
});
