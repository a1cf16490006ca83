import { expect, test } from 'vitest';
import { mount } from '../../../../foundation/page/testing/mount.ts';
import { Divider } from '../lists/Divider.tsx';
import { Kbd } from './Kbd.tsx';
import { Text } from './Text.tsx';

test('text truncated at its start keeps its reading direction', async () => {
  const { container } = await mount(
    <>
      <Text truncate="start">שלום/a.ts</Text>
      <Text truncate>end</Text>
      <Text truncate={false}>none</Text>
    </>,
  );
  const texts = [...container.querySelectorAll<HTMLElement>('.ui-text')];
  expect(texts.map((text) => text.dataset['truncate'])).toEqual(['start', 'end', undefined]);
  expect(texts[0]!.textContent).toBe('\u2066שלום/a.ts\u2069');
});

test('an empty shortcut shows no keys', async () => {
  const { container } = await mount(<Kbd shortcut=" " variant="keys" />);
  expect(container.querySelector('.ui-kbd')).toBeNull();
});

test('a divider hidden from screen readers has no separator role', async () => {
  const { container } = await mount([<Divider key="seen" />, <Divider key="hidden" aria-hidden />]);
  expect([...container.children].map((line) => line.getAttribute('role'))).toEqual(['separator', null]);
});
