import { act, type ReactNode } from 'react';
import { expect, test, vi } from 'vitest';
import { mount } from '../../../../foundation/page/testing/mount.ts';
import { typeInto } from '../../../../foundation/page/testing/typeInto.ts';
import { createKeyRepress } from './keyRepress.ts';
import { groupedRows } from './listRows.tsx';
import { nextSnapshot } from './rowSnapshot.ts';
import { SearchMenu } from './SearchMenu.tsx';

const bots = { id: 'bots', title: 'Bots', items: ['Juniper', 'Marlow'] };
const people = { id: 'people', items: ['Mira'] };
const catalog = { type: 'grouped' as const, groups: [bots, people] };

const mountMenu = (
  list: ReactNode,
  virtualization?: { getItemKey: (item: string) => string; estimateSize: () => number },
) =>
  mount(
    <SearchMenu.Root catalog={catalog} virtualization={virtualization} defaultOpen>
      <SearchMenu.Trigger>
        <button type="button">Add</button>
      </SearchMenu.Trigger>
      <SearchMenu.Content>
        <SearchMenu.Input />
        {list}
      </SearchMenu.Content>
    </SearchMenu.Root>,
  );

const drawRow = (name: string) => (
  <SearchMenu.Item key={name} value={name}>
    {name}
  </SearchMenu.Item>
);
const sections = (
  <>
    <SearchMenu.Section group={bots}>{drawRow}</SearchMenu.Section>
    <SearchMenu.Section group={people}>{drawRow}</SearchMenu.Section>
  </>
);

const field = () => document.querySelector<HTMLInputElement>('[role="combobox"]')!;
const rows = () => [...document.querySelectorAll('[role="option"]')].map((row) => row.textContent);

const press = async (key: string) => {
  const event = new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true });
  await act(async () => void field().dispatchEvent(event));
  return event;
};

const type = (text: string) => typeInto(field(), text);

test('typing hides groups without a match, and Escape clears the field before it closes the menu', async () => {
  await mountMenu(<SearchMenu.List>{sections}</SearchMenu.List>);
  await type('mi');
  expect([rows(), document.querySelector('[role="group"]')?.textContent]).toEqual([['Mira'], 'Mira']);
  await press('Escape');
  expect([field().value, rows().length]).toEqual(['', 3]);
  await press('Escape');
  expect(field()).toBeNull();
});

test.each(['Enter', 'Escape'])(
  'after %s, typing no longer goes to the list that is fading out',
  async (key) => {
    vi.spyOn(Element.prototype, 'getAnimations').mockReturnValue([
      { finished: new Promise(() => {}) } as unknown as Animation,
    ]);
    const { container } = await mountMenu(<SearchMenu.List>{sections}</SearchMenu.List>);
    field().focus();
    await press('ArrowDown');
    await press(key);
    expect(document.activeElement).toBe(container.querySelector('button'));
  },
);

test('Space toggles a highlighted setting, and otherwise types a space', async () => {
  const onCheckedChange = vi.fn();
  await mountMenu(
    <SearchMenu.List>
      <SearchMenu.ToggleItem value="Juniper" checked={false} onCheckedChange={onCheckedChange}>
        Juniper
      </SearchMenu.ToggleItem>
      {drawRow('Marlow')}
    </SearchMenu.List>,
  );
  await press('ArrowDown');
  expect((await press(' ')).defaultPrevented).toBe(true);
  expect(onCheckedChange.mock.calls).toEqual([[true]]);
  await press('ArrowDown');
  expect((await press(' ')).defaultPrevented).toBe(false);
  expect(onCheckedChange).toHaveBeenCalledOnce();
});

test.each(['row', 'status'])(
  'removing a focused button from the %s moves the focus to the search field',
  async (home) => {
    const view = (button: ReactNode) => (
      <SearchMenu.Root catalog={catalog} defaultOpen>
        <SearchMenu.Content>
          <SearchMenu.Input />
          <SearchMenu.List>
            <SearchMenu.Item value="Mira" trailing={home === 'row' && button} />
          </SearchMenu.List>
          <SearchMenu.Status action={home === 'status' && button}>Fetching</SearchMenu.Status>
        </SearchMenu.Content>
      </SearchMenu.Root>
    );
    const { render } = await mount(view(<SearchMenu.ItemAction>Stop</SearchMenu.ItemAction>));
    await act(async () => document.querySelector('button')!.focus());
    await render(view(null));
    expect(document.activeElement).toBe(field());
  },
);

test('pressing a button in a row doesn’t select the row', async () => {
  const [onClick, onSelect] = [vi.fn(), vi.fn()];
  await mountMenu(
    <SearchMenu.List>
      <SearchMenu.Item
        value="Mira"
        onSelect={onSelect}
        trailing={<SearchMenu.ItemAction onClick={onClick}>About</SearchMenu.ItemAction>}
      />
    </SearchMenu.List>,
  );
  await act(async () => document.querySelector<HTMLElement>('[role="option"] button')!.click());
  expect([onClick.mock.calls.length, onSelect.mock.calls.length]).toEqual([1, 0]);
});

const virtualization = { getItemKey: (item: string) => item, estimateSize: () => 30 };

test.each([
  { list: sections, virtualization, mistake: 'SearchMenu virtualization requires function children' },
  {
    list: <SearchMenu.Section group={{ ...bots }}>{drawRow}</SearchMenu.Section>,
    mistake: 'SearchMenu.Section group must come from Root groups',
  },
  {
    list: <SearchMenu.Footer group={bots}>{drawRow}</SearchMenu.Footer>,
    virtualization,
    mistake: 'SearchMenu.Footer group must be the last Root group',
  },
])('$mistake', async ({ list, mistake, virtualization: rowsInSight }) => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  const view = mistake.includes('function') ? <SearchMenu.List>{list}</SearchMenu.List> : list;
  await expect(mountMenu(view, rowsInSight)).rejects.toThrow(mistake);
});

test('in a long list, a group’s first row reserves space for its title and the divider above', () => {
  const heights = (...groups: { id: string; title?: string; items: string[] }[]) =>
    groupedRows(groups, { getItemKey: String }).map(({ beforeEstimateSize = 0 }) => beforeEstimateSize);
  const [title, line] = [26, 9];
  const empty = { id: 'empty', title: 'Empty', items: [] };
  expect(heights(empty, people, bots)).toEqual([0, title + line, 0]);
  expect(heights(bots, people)).toEqual([title, 0, line]);
});

test('rows that are only drawn again keep their measurements', () => {
  const first = nextSnapshot(null, ['a', 'b'], [30, 30]);
  expect(nextSnapshot(first, ['a', 'b'], [30, 30])).toBe(first);
  const taller = nextSnapshot(first, ['a', 'b'], [30, 50]);
  expect([taller.token === first.token, taller.keySequence === first.keySequence]).toEqual([false, true]);
});

test('a key press is repeated until it reaches an enabled row, at most once around the list', async () => {
  const target = document.createElement('input');
  const pressed: string[] = [];
  const repress = createKeyRepress(() => {});
  target.addEventListener('keydown', (event) => {
    pressed.push(event.key);
    repress.noteKeyDown(event);
  });
  const land = async (index: number) => {
    repress.passOver(index);
    repress.afterCommit();
    await Promise.resolve();
  };
  target.dispatchEvent(new KeyboardEvent('keydown', { key: 'End' }));
  for (const index of [4, 3, 4, 3]) await land(index);
  expect(pressed).toEqual(['End', 'ArrowUp', 'ArrowUp']);
});
