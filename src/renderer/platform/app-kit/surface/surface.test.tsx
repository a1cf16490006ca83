import { expect, test } from 'vitest';
import { mount } from '../../../../foundation/page/testing/mount.ts';
import { KitList } from './KitList.tsx';
import { KitSurface } from './KitSurface.tsx';

test('a list has dividers between its rows, but in an elevated card only if requested', async () => {
  const list = (divided?: boolean) => (
    <KitList divided={divided}>
      <p>a</p>
      {null}
      <p>b</p>
    </KitList>
  );
  const { container } = await mount([
    <KitSurface key="1">{list()}</KitSurface>,
    <KitSurface key="2" surface="elevated">
      {list()}
    </KitSurface>,
    <KitSurface key="3" surface="elevated">
      {list(true)}
    </KitSurface>,
  ]);
  const lines = [...container.children].map((card) => card.querySelectorAll('[role="separator"]').length);
  expect(lines).toEqual([1, 0, 1]);
});

test('a row keeps its state when another is inserted before it', async () => {
  const list = (names: string[]) => (
    <KitList>
      {names.map((name) => (
        <input key={name} name={name} />
      ))}
    </KitList>
  );
  const { container, render } = await mount(list(['old']));
  const field = container.querySelector('input');
  await render(list(['new', 'old']));
  expect(container.querySelector('[name="old"]')).toBe(field);
});
